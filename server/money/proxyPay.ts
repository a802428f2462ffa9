import type { ProxyPayCardPayload } from '../../src/components/chat/msglist/msglist.dto'
import { kinds } from '../../src/shared/chat'
import { centsText } from '../../src/shared/money'
import { isJsonString } from '../../src/shared/values'
import type { Data } from '../base/database'
import type { NewMessage } from '../data/conversations'
import type { Member } from '../data/members'
import type { Order } from '../data/orders'
import type { Call } from '../routing'
import { isRecord, Refusal, text } from '../routing'
import { kindOf } from './orderKinds'
import { checkPayable, findOrder } from './orders'

/** The content of a card that asks friends to pay an order. */
export function proxyPayCard(data: Data, order: Order, { uid, nickname }: Member): ProxyPayCardPayload {
  if (order.uid !== uid || !kindOf(order).byFriend)
    throw new Refusal('该订单不支持好友代付')
  checkPayable(data, order)
  const { tid, title, cover, cents } = order
  return { tid, title, cover, page: `page-credit/pay?tid=${tid}&proxy=1`, amount: centsText(cents), beneficiary_nickname: nickname }
}

/** The message for an order that the app shares into chats. */
export function sharedProxyPay({ data, params }: Call, member: Member): NewMessage {
  const card: unknown = isJsonString(params.message_json) ? JSON.parse(text(params.message_json)) : undefined
  const order = isRecord(card) && findOrder(data, text(card.tid))
  if (!order)
    throw new Refusal('订单不存在')
  return proxyPayMessage(data, order, member)
}

/** The card as a message. It is built from the stored order, not from the request. */
export function proxyPayMessage(data: Data, order: Order, member: Member): NewMessage {
  const card = proxyPayCard(data, order, member)
  return { highmode: kinds.proxyPay, message: JSON.stringify(card), special: { type: 'normal', value: '', simpleContent: '[待付款订单]' } }
}
