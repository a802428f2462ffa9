/*
 * Reports what a member has earned from other people's adverts, as single rows and as sums.
 * `exposureOrders` builds the query and `exposureRow` formats one of its results, while `incomeOf`
 * adds up the same commissions. All rest on `isEarnedBy`, so list and sums agree on what counts.
 */
import { and, countDistinct, desc, eq, gte, sql } from 'drizzle-orm'
import type { ExposureOrder } from '../../src/page-advertiser/advertiser.dto'
import type { Data } from '../base/database'
import { minuteText, startOfDay } from '../base/dates'
import { accountNames, amountText } from '../data/accounts'
import type { Role } from '../data/commissions'
import { commissions } from '../data/commissions'
import { members } from '../data/members'
import { orders } from '../data/orders'

/** Names of the roles in which a member earns a commission. */
const roleNames: Record<Role, string> = { distributor: '渠道端', team: '团队', area: '区域' }

/**
 * Tests a column of `orders`, so a query that uses it has to join that table.
 */
const isEarnedBy = (uid: number) => and(eq(commissions.uid, uid), eq(orders.kind, 'advert'))

/** Adverts on which the member has earned a commission, the newest first. */
export const exposureOrders = ({ db }: Data, uid: number) => db
  .select({
    log: commissions,
    order: orders,
    buyer: members.nickname,
    ordinal: sql<number>`(SELECT count(*) FROM orders AS earlier WHERE earlier.uid = ${orders.uid} AND earlier.kind = 'advert' AND earlier.status = 1 AND earlier.addtime <= ${orders.addtime})`,
  })
  .from(commissions)
  .innerJoin(orders, eq(orders.tid, commissions.tid))
  .innerJoin(members, eq(members.uid, orders.uid))
  .where(isEarnedBy(uid))
  .orderBy(desc(commissions.id))

/**
 * `level` is the position of this order among the buyer's advert orders with status 1: 3 for the
 * third. Price and commission may be in different accounts, so each is formatted for its own.
 */
export function exposureRow({ log, order, buyer, ordinal }: ReturnType<ReturnType<typeof exposureOrders>['all']>[number]): ExposureOrder {
  return {
    id: log.id,
    buyer_nickname: buyer,
    package_name: order.title,
    chain_type: log.role,
    chain_type_text: roleNames[log.role],
    level: ordinal,
    base_amount: amountText('credit2', order.cents),
    settle: log.account,
    settle_text: accountNames[log.account],
    datetime: minuteText(log.addtime),
    commission_amount: amountText(log.account, log.cents),
  }
}

/** The member's commissions in yuan. An order counts once, even if the member earned on it in several roles. */
export function incomeOf({ db }: Data, uid: number) {
  // Without commissions the sum would be null, so it falls back to 0.
  const earned = (from: number) => db.select({ count: countDistinct(commissions.tid), cents: sql<number>`coalesce(sum(${commissions.cents}), 0)` })
    .from(commissions).innerJoin(orders, eq(orders.tid, commissions.tid)).where(and(isEarnedBy(uid), gte(commissions.addtime, from))).get()!
  const today = earned(startOfDay())
  // Start time 0 takes in all commissions. Two on one order add up in the amount but give a count
  // of 1.
  return { today_team_count: today.count, today_team_commission: today.cents / 100, total_team_commission: earned(0).cents / 100 }
}
