import type { Data } from '../base/database'
import type { Account } from '../data/accounts'
import type { Order } from '../data/orders'
import type { Member } from '../data/members'
import { and, eq, sql, sum } from 'drizzle-orm'
import { kinds } from '../../src/shared/chat'
import { enter, silence } from '../chat/conversations'
import { say } from '../chat/messages'
import { accountNames, amountText } from '../data/accounts'
import { move } from './ledger'
import { orders, orderStates } from '../data/orders'
import { findMember } from '../data/members'
import { providerTrades } from '../data/providers'
import { hasBlocked } from '../data/relations'
import { isVip } from '../members/memberGroups'
import { offerFriendship } from '../members/relations'
import { Refusal } from '../routing'

export interface Gift {
  to: number
  cents: number
  remark: string
  /** asks the receiver to become a friend */
  makefriend?: boolean
}

/** Cents of points that simple members may pass on, to friends and to providers together. */
const MOST_POINTS = 1_000_000

/** What is left of it, below zero when it was too much; nothing for members without a limit. */
export function pointsLeft(data: Data, me: Member): number | undefined {
  if (isVip(me))
    return
  const given = data.db.select({ cents: sum(sql`json_extract(${orders.goods}, '$.cents')`).mapWith(Number) }).from(orders)
    .where(and(eq(orders.uid, me.uid), eq(orders.kind, 'transfer'), eq(orders.account, 'credit1'), eq(orders.status, orderStates.paid))).get()
  const sold = data.db.select({ amount: sum(providerTrades.amount).mapWith(Number) }).from(providerTrades).where(and(eq(providerTrades.uid, me.uid), eq(providerTrades.kind, 'sell'))).get()
  return MOST_POINTS - (given?.cents ?? 0) - (sold?.amount ?? 0) * 100
}

export function giftText(account: Account, cents: number): string {
  const amount = amountText(account, cents)
  return account === 'credit2' ? `¥${amount}` : `${amount}${accountNames[account]}`
}

/** Of several orders that were made within the limit, not all may still be. */
export function checkLimit(left = 0) {
  if (left < 0)
    throw new Refusal(`超出当前会员等级的${accountNames.credit1}转出额度`)
}

/** Brings a gift to its receiver, who sees it in the chat with the giver. */
export function deliverGift(data: Data, { uid, account, tid }: Order, { to, cents, remark, makefriend }: Gift) {
  const me = findMember(data, uid)
  const peer = findMember(data, to)
  if (!me || !peer)
    throw new Refusal('用户不存在')
  if (account === 'credit1')
    checkLimit(pointsLeft(data, me))
  move(data, { account, to, cents, tid, remark: `收到${me.nickname}转赠` })

  if (makefriend)
    offerFriendship(data, me, peer)
  const place = enter(data, me, 'normal', to)
  // Money doesn't open a door that is closed for words.
  if (silence(data, place) || hasBlocked(data, to, uid))
    return
  const amount = giftText(account, cents)
  say(data, place, { highmode: kinds.transfer, message: '', special: { type: 'transfer', value: { amount, remark }, simpleContent: `[转账]${amount}` } })
}
