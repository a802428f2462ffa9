import { now } from '../../base/dates'
import { neighbours } from './neighbours'

/** The sample member who earns commissions in all roles. */
export const DISTRIBUTOR = 5

const soldGoods = [
  { kind: 'upgradevip', title: 'VIP会员 12个月', account: 'credit2', cents: 19_800, goods: { groupid: 2 } },
  { kind: 'cutenumber', title: '靓号 orvane888', account: 'credit2', cents: 6600, goods: { id: 0 } },
  { kind: 'advert', title: '基础投放', account: 'credit2', cents: 19_800, goods: { package: 2, node: 0, filters: null } },
  { kind: 'upgradevip', title: 'VIP会员 12个月', account: 'credit1', cents: 198_000, goods: { groupid: 2 } },
] as const

/** Purchases of members whom the distributor has invited. `earned` is the distributor's commission of 10 %. */
export const sampleSales = () => Array.from({ length: 44 }, (_, index) => {
  const sold = soldGoods[index % soldGoods.length]!
  return { ...sold, tid: `20251201${String(index + 1).padStart(12, '0')}`, uid: neighbours[index % 12]!.uid, earned: sold.cents / 10, addtime: now() - (44 - index) * 100_000 }
})
