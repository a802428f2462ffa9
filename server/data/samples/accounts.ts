/*
 * Builds the opening ledger of the sample members: their balances and the movements that explain
 * them. Both tables come from `sampleMovements`, so a balance is the sum of its movements by
 * construction. Each amount credited to a member is also debited from `SITE`, which keeps the sum
 * over all movements at zero.
 */
import { DAY, now } from '../../base/dates'
import { seed } from '../../base/seed'
import { type Account, accounts, movements, SITE } from '../accounts'
import { DISTRIBUTOR, sampleSales } from './distributorSales'

const openingRemarks = { credit2: '余额充值', credit1: '签到奖励', credit3: '推荐奖励', network_points: '活动赠送' }

/** What the sample members own from the start, by uid. */
const openingBalances: Record<number, Partial<Record<Account, number>>> = {
  1: { credit2: 88_800, credit1: 52_000, credit3: 3680, network_points: 10_000 },
  2: { credit2: 25_650, credit1: 12_000, network_points: 2000 },
  3: { credit2: 6600, credit1: 3000, network_points: 50 },
  4: { credit2: 1_200_000, credit1: 2_000_000, credit3: 51_250, network_points: 30_000 },
  6: { credit1: 50_000 },
  41: { credit1: 12_000 },
}

/**
 * Commission on a `credit1` sale stays in `credit1`; a sale with any other account earns
 * `credit3`.
 */
const distributorEarnings = () => sampleSales().map(({ tid, title, account, earned, addtime }) => (
  { tid, uid: DISTRIBUTOR, account: account === 'credit1' ? account : 'credit3', cents: earned, remark: `推广佣金：${title}`, addtime } as const))

const sampleMovements = () => [...Object.entries(openingBalances).flatMap(([uid, purse]) => (Object.keys(purse) as Account[]).flatMap((account) => {
  // The uid also sets the age: member 4's opening entries are dated four days back.
  const movement = { account, remark: openingRemarks[account], addtime: now() - DAY * Number(uid) }
  const cents = purse[account]!
  return [{ ...movement, uid: Number(uid), cents }, { ...movement, uid: SITE, cents: -cents }]
})), ...distributorEarnings().flatMap(earning => [earning, { ...earning, uid: SITE, cents: -earning.cents }])]

/**
 * Sums by uid and account, a missing sum counting as 0. The 42,050 of `network_points` that
 * members start with are thus booked against `SITE` as one negative sum.
 */
function sampleAccounts() {
  const sums = new Map<string, typeof accounts.$inferSelect>()
  for (const { uid, account, cents } of sampleMovements()) {
    const key = `${uid} ${account}`
    sums.set(key, { uid, account, cents: cents + (sums.get(key)?.cents ?? 0) })
  }
  return [...sums.values()]
}

export const seeds = [
  seed(accounts, sampleAccounts),
  seed(movements, sampleMovements),
]
