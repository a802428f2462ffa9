/*
 * Lists what a member has earned in a role and on which orders. commissionOrders and
 * commissionLogs shape the same rows, which commissionRows reads page by page for the signed-in
 * member. ticketsEarned instead adds up all flow tickets of the given uid.
 */
import { and, desc, eq, sum } from 'drizzle-orm'
import type { CommissionLogPage, CommissionOrderPage } from '../../src/page-commission/distribution/distribution.dto'
import type { Data } from '../base/database'
import { fullTime } from '../base/dates'
import { amountText } from '../data/accounts'
import type { Role } from '../data/commissions'
import { commissions } from '../data/commissions'
import { members } from '../data/members'
import { orders, takenFor } from '../data/orders'
import { paged } from '../paging'
import type { Call } from '../routing'
import { signedIn, whole } from '../routing'

const PAGE_SIZE = 15

/**
 * Indexed by the commission's level: 1 is a direct invitation, 2 an indirect one. Other levels
 * show an empty text.
 */
const levelNames = ['', '直接推广', '间接推广']

/**
 * Without an account, the rows of both currencies come mixed, because the condition drops out of
 * the query.
 */
function commissionRows(call: Call, role: Role, account?: 'credit3' | 'credit1') {
  const { uid } = signedIn(call)
  // The inner joins leave out a commission whose order or buyer no longer exists. The newest come
  // first.
  const query = call.data.db.select({ log: commissions, order: orders, buyer: members }).from(commissions)
    .innerJoin(orders, eq(orders.tid, commissions.tid)).innerJoin(members, eq(members.uid, orders.uid))
    .where(and(eq(commissions.uid, uid), eq(commissions.role, role), account && eq(commissions.account, account)))
    .orderBy(desc(commissions.id))
  return paged(call, query, PAGE_SIZE).list
}

/** The orders on which the member has earned commissions in a role, in yuan or in flow tickets. */
export function commissionOrders(call: Call, role: Role, title: string): CommissionOrderPage {
  // Only 1 selects flow tickets. Anything else shows yuan.
  const view = whole(call.params.view) === 1 ? 1 : 0
  return {
    title,
    view,
    orders: commissionRows(call, role, view ? 'credit1' : 'credit3').map(({ log, order, buyer }) => {
      // This is the member's share, while amount below is what was taken from the buyer for the
      // order.
      const commission = amountText(log.account, log.cents)
      return {
        tid: order.tid,
        amount: amountText(view ? 'credit1' : 'credit2', takenFor(order).cents),
        createtime: fullTime(order.addtime),
        setting: { title: order.title, cover: order.cover, redirect: `member/index?uid=${buyer.uid}` },
        commissionlog: { id: log.id, remark: '已结算', commission },
        summary: `${buyer.nickname} 购买了 ${order.title}`,
        commission,
      }
    }),
  }
}

/** The number of flow tickets that the member has earned in a role. */
export function ticketsEarned({ db }: Data, uid: number, role: Role): string {
  const mine = and(eq(commissions.uid, uid), eq(commissions.role, role), eq(commissions.account, 'credit1'))
  // The database returns the sum as text, or null if there are no rows, which counts as 0.
  return amountText('credit1', Number(db.select({ cents: sum(commissions.cents) }).from(commissions).where(mine).get()?.cents ?? 0))
}

export function commissionLogs(call: Call, role: Role, title: string): CommissionLogPage {
  // Both currencies share this list, so ticket amounts carry their unit and yuan amounts stand
  // alone.
  return {
    title,
    logs: commissionRows(call, role).map(({ log, order, buyer }) => ({
      id: log.id,
      summary: `${buyer.nickname} 购买了 ${order.title}`,
      datetime: fullTime(log.addtime),
      level: levelNames[log.level] ?? '',
      commission: log.account === 'credit1' ? `${amountText('credit1', log.cents)} 流量券` : amountText('credit3', log.cents),
    })),
  }
}
