/*
 * Supplies sample adverts, tasks for adding advertisers as friends, and a month of dividends. The
 * adverts combine the distributor's advert sales with some written here. Times are offsets from
 * the current time, so the samples look recent whenever they are generated.
 */
import { staticUrl } from '../../base/addresses'
import { DAY, dayText, now } from '../../base/dates'
import { seed } from '../../base/seed'
import { addRewards, adverts, dividends, rewardStates } from '../advertising'
import { sampleSales } from './distributorSales'

function sampleAdverts() {
  // Derives the progress from the size of the package, rounded down: an exposure of 12,000 gives
  // 2400 shown, and 20 leads give 5 found.
  const advert = (uid: number, name: string, cents: number, exposure: number, leads: number, days: number) => (
    { uid, name, cents, exposure, shown: Math.floor(exposure / 5), leads, found: Math.floor(leads / 4), addtime: now() - days * DAY })
  // Member 2's 17 adverts start 60 days ago and follow every three days up to 12 days ago. They
  // override the derived progress: all 3000 are shown, and only the last two are short of leads,
  // with 1 of 5 found.
  return [
    ...sampleSales().filter(({ kind }) => kind === 'advert').map(({ uid, title, cents, addtime }) => (
      { uid, name: title, cents, exposure: 3000, shown: 3000, leads: 5, found: 5, addtime })),
    advert(5, '进阶投放', 59_800, 12_000, 20, 20),
    advert(6, '进阶投放', 59_800, 12_000, 20, 12),
    advert(7, '体验投放', 9900, 1000, 0, 4),
    ...Array.from({ length: 17 }, (_, index) => ({ ...advert(2, '基础投放', 19_800, 3000, 5, 60 - index * 3), shown: 3000, found: index < 15 ? 5 : 1 })),
  ]
}

/**
 * Hours count backwards, so a later step needs a smaller number: task 6 was assigned 200 hours
 * ago, submitted 190 and audited 142 hours ago. Task 1 has no further fields and leaves its state
 * to the table.
 */
function sampleRewards() {
  const hoursAgo = (hours: number) => now() - hours * 3600
  const task = (id: number, advertiser: number, uid: number, hours: number, done: object = {}) => ({ id, advertiser, uid, tickets: 20, addtime: hoursAgo(hours), ...done })
  const { submitted, rewarded, rejected } = rewardStates
  const screenshot = staticUrl('samples/pictures/balconies.webp')
  return [
    task(1, 6, 1, 3),
    task(2, 5, 2, 30, { status: rejected, screenshot, submitted: hoursAgo(28), audited: hoursAgo(20), reason: '截图里看不到好友关系' }),
    task(3, 2, 5, 9, { status: submitted, screenshot, submitted: hoursAgo(8) }),
    task(4, 2, 21, 6, { status: submitted, screenshot, submitted: hoursAgo(5) }),
    task(5, 2, 22, 90, { status: rewarded, screenshot, submitted: hoursAgo(88), audited: hoursAgo(80) }),
    task(6, 2, 23, 200, { status: rewarded, screenshot, submitted: hoursAgo(190), audited: hoursAgo(142), automatic: true }),
  ]
}

/**
 * Covers 31 consecutive days, from 32 days ago to 2 days ago, so that claiming half a day later is
 * still in the past. The amounts run from 120 and wrap: index 14 gives 120 + 518 % 500 = 138.
 */
const sampleDividends = () => Array.from({ length: 31 }, (_, index) => {
  const end = now() - (32 - index) * DAY
  return { uid: 2, day: dayText(end), group_key: 'ABC'[index % 3]!, cents: 120 + index * 37 % 500, claimed: end + DAY / 2 }
})

export const seeds = [
  seed(adverts, sampleAdverts),
  seed(addRewards, sampleRewards),
  seed(dividends, sampleDividends),
]
