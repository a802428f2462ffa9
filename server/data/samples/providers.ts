import { DAY, now } from '../../base/dates'
import { seed } from '../../base/seed'
import { providers, purchaseDemands } from '../providers'

/** The first provider buys and sells, the second one only sells and also offers rewarded videos. */
const sampleProviders = () => [
  { uid: 4, approved: now() - 90 * DAY, price: 950, opened: 1000 },
  { uid: 6, approved: now() - 30 * DAY, price: 980, ad_entry: true },
]

const sampleDemands = () => [{ uid: 4, amount: 10_000, price: 900, daily: 500, addtime: now() - DAY }]

export const seeds = [
  seed(providers, sampleProviders),
  seed(purchaseDemands, sampleDemands),
]
