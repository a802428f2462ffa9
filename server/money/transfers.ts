import { and, eq, sql, sum } from 'drizzle-orm'
import { kinds } from '../../src/shared/chat'
import type { Data } from '../base/database'
import { openConversation, postingRestriction } from '../chat/conversations'
import { sendMessage } from '../chat/messages'
import type { Account } from '../data/accounts'
import { accountNames, amountText } from '../data/accounts'
import type { Member } from '../data/members'
import { findMember } from '../data/members'
import type { Order } from '../data/orders'
import { orders, orderStates } from '../data/orders'
import { providerTrades } from '../data/providers'
import { hasBlocked } from '../data/relations'
import { isVip } from '../members/memberGroups'
import { offerFriendship } from '../members/relations'
import { Refusal } from '../routing'
import { move } from './ledger'

export interface Gift {
  to: number
  cents: number
  remark: string
  /** asks the receiver to become a friend */
  makefriend?: boolean
}

/** Flow tickets, in hundredths, that ordinary members may transfer to friends and sell to providers in total. */
const MAX_TICKETS_CENTS = 1_000_000

/** The remaining part of this limit, negative if it was exceeded; undefined for members without a limit. */
export function ticketsLeft(data: Data, me: Member): number | undefined {
  if (isVip(me))
    return
  const given = data.db.select({ cents: sum(sql`json_extract(${orders.goods}, '$.cents')`).mapWith(Number) }).from(orders)
    .where(and(eq(orders.uid, me.uid), eq(orders.kind, 'transfer'), eq(orders.account, 'credit1'), eq(orders.status, orderStates.paid))).get()
  const sold = data.db.select({ amount: sum(providerTrades.amount).mapWith(Number) }).from(providerTrades).where(and(eq(providerTrades.uid, me.uid), eq(providerTrades.kind, 'sell'))).get()
  return MAX_TICKETS_CENTS - (given?.cents ?? 0) - (sold?.amount ?? 0) * 100
}

export function giftText(account: Account, cents: number): string {
  const amount = amountText(account, cents)
  return account === 'credit2' ? `¥${amount}` : `${amount}${accountNames[account]}`
}

/** Throws if the limit is exceeded. Checked again on payment, since several orders may be open at once. */
export function checkTicketsLeft(left = 0) {
  if (left < 0)
    throw new Refusal(`超出当前会员等级的${accountNames.credit1}转出额度`)
}

/** Credits a gift to its receiver and shows it in the chat with the sender. */
export function deliverGift(data: Data, { uid, account, tid }: Order, { to, cents, remark, makefriend }: Gift) {
  const me = findMember(data, uid)
  const peer = findMember(data, to)
  if (!me || !peer)
    throw new Refusal('用户不存在')
  if (account === 'credit1')
    checkTicketsLeft(ticketsLeft(data, me))
  move(data, { account, to, cents, tid, remark: `收到${me.nickname}转赠` })

  if (makefriend)
    offerFriendship(data, me, peer)
  const conversation = openConversation(data, me, 'normal', to)
  // The gift arrives, but members who may not write to the receiver can't send a message with it either.
  if (postingRestriction(data, conversation) || hasBlocked(data, to, uid))
    return
  const amount = giftText(account, cents)
  sendMessage(data, conversation, { highmode: kinds.transfer, message: '', special: { type: 'transfer', value: { amount, remark }, simpleContent: `[转账]${amount}` } })
}
