import { type ChatMessage, kinds, type MessageSpecial } from '@/shared/chat'
import { taskStates } from '@/shared/recommendationTasks'
import { isRecord, parseRecord, textOf, toInteger } from '@/shared/values'
import type { CardType, CardValues, ContactExchangeValue, OperatorInvite, TaskNotice } from './messageCards.dto'

/*
 * Some messages are cards with a state, such as a request that can be accepted. The state is in the JSON body of the
 * message, and everything that shows a card reads it here.
 */

type Fields = Record<string, unknown>

export type MessageCard = { [Type in CardType]: { type: Type, value: CardValues[Type] } }[CardType]

export const operatorOffer = '平台为你推荐专属运营师，提供一对一指导服务'

const text = (value: unknown) => textOf(value || '')

function statusOf(action: string) {
  if (!action)
    return 'pending'
  return action === 'accept' ? 'accepted' : 'rejected'
}

function exchange(body: Fields, known: Fields): ContactExchangeValue {
  const fields = { ...known, ...body }
  const action = text(fields.action)
  // The body may be newer than the known card.
  const status = text(body.status) || (body.action ? '' : text(known.status))
  return {
    exchange_type: text(fields.exchange_type) || 'phone',
    message: text(fields.message),
    requester_uid: toInteger(fields.requester_uid),
    requester_name: text(fields.requester_name),
    target_name: text(fields.target_name),
    action,
    status: status || statusOf(action),
    contact_info: text(fields.contact_info),
    requester_contact_info: text(fields.requester_contact_info),
    receiver_contact_info: text(fields.receiver_contact_info),
  }
}

const notice = (defaults: { task_type: number, status_text?: string }) => (body: Fields, known: Fields): TaskNotice => {
  const fields: Fields = { ...known, ...body }
  const task_status = toInteger(fields.task_status)
  return {
    task_id: toInteger(fields.task_id),
    task_type: toInteger(fields.task_type ?? defaults.task_type),
    requester_uid: toInteger(fields.requester_uid),
    requester_name: text(fields.requester_name),
    message: text(fields.message),
    task_status,
    task_status_text: text(fields.task_status_text),
    task_name: text(fields.task_name),
    user_nickname: text(fields.user_nickname) || text(fields.requester_name),
    progress_tag: text(fields.progress_tag) || (task_status === taskStates.confirmed ? '已完成' : '进行中'),
    status_text: text(fields.status_text) || defaults.status_text || '',
    has_shot: Number(Boolean(toInteger(fields.has_shot) || fields.has_shot === true)),
    time_assign_text: text(fields.time_assign_text),
    time_submit_text: text(fields.time_submit_text),
    time_finish_text: text(fields.time_finish_text),
  }
}

function invite(body: Fields, known: Fields): OperatorInvite {
  const fields = { ...known, ...body }
  return {
    action: text(fields.action) || 'operator_invite',
    invite_id: toInteger(fields.invite_id),
    operator_uid: toInteger(fields.operator_uid),
    binding_id: toInteger(fields.binding_id),
    operator_nickname: text(fields.operator_nickname),
    operator_grade: text(fields.operator_grade),
    status: text(fields.status) || 'pending',
    message: text(fields.message) || operatorOffer,
  }
}

const readers: { [Type in CardType]: (body: Fields, known: Fields) => CardValues[Type] } = {
  contact_exchange_request: exchange,
  contact_exchange_reply: exchange,
  task_notification: notice({ task_type: 1 }),
  friend_request_notice: notice({ task_type: 0, status_text: '待确认' }),
  advertiser_audit_notice: notice({ task_type: 0, status_text: '待审核' }),
  operator_invite: invite,
}

const isCardType = (type: unknown): type is CardType => typeof type === 'string' && Object.hasOwn(readers, type)

/** Old requests are stored in the serialisation format of PHP, of which only quoted fields are read. */
function scannedBody(body: string): Fields | undefined {
  const field = (name: string) => new RegExp(`["']${name}["']\\s*[:;]\\s*(?:s:\\d+:)?["']([^"']*)["']`).exec(body)?.[1]
  const type = field('type')
  if (type !== 'contact_exchange_request' && type !== 'contact_exchange_reply')
    return undefined
  const requester_uid = /["']requester_uid["']\s*[:;]\s*(?:i:)?(\d+)/.exec(body)?.[1]
  return { type, requester_uid, ...Object.fromEntries(['exchange_type', 'message', 'requester_name', 'action'].map(name => [name, field(name)])) }
}

/** The card of each kind if a server doesn't name its type. */
const cardKinds: Record<number, CardType> = {
  [kinds.exchangeRequest]: 'contact_exchange_request',
  [kinds.exchangeReply]: 'contact_exchange_reply',
  [kinds.taskNotice]: 'task_notification',
  [kinds.operatorInvite]: 'operator_invite',
}
const isCard = ({ highmode }: Pick<ChatMessage, 'highmode'>) => highmode in cardKinds

/** The card of a message in its current state; undefined for other messages. */
export function cardOf(message: Pick<ChatMessage, 'highmode' | 'message'> & { special?: MessageSpecial }): MessageCard | undefined {
  if (!isCard(message))
    return undefined
  const body = parseRecord(message.message) ?? scannedBody(textOf(message.message)) ?? {}
  const inner = isRecord(body.value) ? body.value : {}
  const { type: knownType, value } = message.special ?? { type: '', value: '' }
  const types = [inner.type, body.type, knownType]
  const isUnnamed = !types.some(Boolean) && (isRecord(value) || Object.keys(body).length > 0)
  const type = isUnnamed ? cardKinds[message.highmode] : types.find(isCardType)
  if (!type)
    return undefined
  const known = (!knownType || type === knownType) && isRecord(value) ? value : {}
  return { type, value: readers[type]({ ...body, ...inner }, known) } as MessageCard
}

/** Adds the card from the body to the message. The sender's `url` is dropped, since it would decide which page a tap opens. */
export function readCard(message: ChatMessage): ChatMessage {
  return isCard(message) ? { ...message, url: '', special: { ...message.special, ...cardOf(message) } } : message
}

/** The message after its card was answered. */
export function answeredCard(message: ChatMessage, answer: Fields): ChatMessage {
  const { type, value } = cardOf(message) ?? {}
  const body = { ...parseRecord(message.message), value: undefined, type, ...value, ...answer }
  return readCard({ ...message, message: JSON.stringify(body) })
}

/** Whether a cached card was still waiting for an answer and may have changed on the server. */
export function mayBeOutdated(message: ChatMessage): boolean {
  const card = cardOf(message)
  return card?.type === 'task_notification' ? card.value.task_status < taskStates.confirmed : !!card && 'status' in card.value && card.value.status === 'pending'
}
