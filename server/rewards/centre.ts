/*
 * Computes the figures of a member's reward page as they stood before a given Unix time in
 * seconds, from the ledger, commissions, card pool, recommendations and nodes. `flowUntil` gathers
 * them and uses `movedUntil` for the ticket total. The bound is exclusive throughout: a row dated
 * exactly `until` isn't counted.
 */
import { and, count, eq, exists, gt, lt, sum } from 'drizzle-orm'
import { taskStates } from '../../src/shared/recommendationTasks'
import { nodesOf } from '../advertising/nodes'
import type { Data } from '../base/database'
import { type Account, movements } from '../data/accounts'
import { commissions } from '../data/commissions'
import { members } from '../data/members'
import { cardPool, recommendations } from '../data/recommendations'

/** The estimated value of one new contact, in yuan. */
const WORTH = 5

/** The total income or spending of an account before a time in seconds. */
export function movedUntil({ db }: Data, uid: number, account: Account, until: number, isIncome = true): number {
  const direction = isIncome ? gt(movements.cents, 0) : lt(movements.cents, 0)
  const found = db.select({ cents: sum(movements.cents).mapWith(Number) }).from(movements)
    .where(and(eq(movements.uid, uid), eq(movements.account, account), lt(movements.addtime, until), direction)).get()
  // A sum over no rows is null, hence the fallback to 0. Spending adds up to a negative sum, so
  // -1250 cents are returned as 12.5.
  return Math.abs(found?.cents ?? 0) / 100
}

export function flowUntil(data: Data, uid: number, until: number) {
  const { db } = data
  // An invited member counts as active once a card of theirs entered the pool before `until`.
  // `exists` counts them once, however many cards they have.
  const invited = db.select({ count: count() }).from(members)
    .where(and(eq(members.inviter, uid), exists(db.select().from(cardPool).where(and(eq(cardPool.uid, members.uid), lt(cardPool.addtime, until)))))).get()!
  const earned = db.select({ cents: sum(commissions.cents).mapWith(Number) }).from(commissions)
    .where(and(eq(commissions.uid, uid), eq(commissions.account, 'credit1'), lt(commissions.addtime, until))).get()
  const swapTimes = db.select({ count: count() }).from(recommendations).where(and(eq(recommendations.target, uid), lt(recommendations.addtime, until))).get()!.count
  // Unlike the swaps, which count by the time they were added, tasks count by the time of
  // confirmation: one that was confirmed at or after `until` is left out although its status is
  // already `confirmed`.
  const doneTasks = db.select({ count: count() }).from(recommendations)
    .where(and(eq(recommendations.uid, uid), eq(recommendations.status, taskStates.confirmed), lt(recommendations.confirmed, until))).get()!.count
  return {
    activatePeople: invited.count,
    activateReward: (earned?.cents ?? 0) / 100,
    doneTasks,
    swapTimes,
    accSwapTimes: nodesOf(data, uid).filter(({ addtime }) => addtime < until).length,
    accTickets: movedUntil(data, uid, 'credit1', until),
    entityValue: swapTimes * WORTH,
  }
}
