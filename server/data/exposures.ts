import { integer, sqliteTable } from 'drizzle-orm/sqlite-core'
import { now } from '../base/dates'
import { declare } from '../base/declared'
import { neighbours } from './neighbours'

/** Members whose card is shown before others. */
export const exposures = sqliteTable('exposures', {
  uid: integer().primaryKey(),
  /** 1 to 20; they stay when the time is over */
  stars: integer().notNull().default(0),
  /** seconds */
  until: integer().notNull().default(0),
  /** how often the card is still shown before others, whatever the time */
  showings: integer().notNull().default(0),
})

const MONTH = 30 * 86_400

const sampleExposures = () => [5, ...neighbours.map(({ uid }) => uid)]
  .filter((_, index) => index % 3 === 0)
  .map((uid, index) => ({ uid, stars: 1 + index * 4 % 7, until: index % 2 ? 0 : now() + MONTH }))

export const tables = [declare(exposures, sampleExposures)]
