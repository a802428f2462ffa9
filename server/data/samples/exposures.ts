/*
 * Seeds exposures for every third of member 5 and the neighbours, with 1 to 7 stars and an end
 * that alternates between 30 days ahead and 0.
 */
import { DAY, now } from '../../base/dates'
import { seed } from '../../base/seed'
import { exposures } from '../exposures'
import { neighbours } from './neighbours'

const MONTH = 30 * DAY

const sampleExposures = () => [5, ...neighbours.map(({ uid }) => uid)]
  .filter((_, index) => index % 3 === 0)
  .map((uid, index) => ({ uid, stars: 1 + index * 4 % 7, until: index % 2 ? 0 : now() + MONTH }))

export const seeds = [
  seed(exposures, sampleExposures),
]
