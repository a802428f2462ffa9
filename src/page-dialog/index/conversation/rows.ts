import { type ChatMessage, kinds, voiceStates } from '@/shared/chat'
import { isRecalled } from '@/shared/chat/forwardRules'
import { isRecord } from '@/shared/values'
import { htmlToPlainText } from '@/shared/chat/chatText'
import type { PostApi } from './conversation.dto'
import type { Medium } from './uploads'

/** A message that the server doesn't hold yet, with all that is needed to send it (again). */
export interface UnsentMessage extends ChatMessage {
  unsent: {
    route: keyof PostApi
    body: Record<string, unknown>
    /** the file that has to be with the server before; its path then is the message */
    medium?: Medium
    /** the newest stored message when it was written; absent when that wasn't known yet */
    after?: number
    /** it isn't sent again by itself */
    refused?: boolean
    /** by this the server knows a repeated request; a new one is due once it has answered */
    requestid?: string
  }
}

/** What a row is drawn under; it stays the same when a sent message gets its id. */
interface KeyedMessage extends ChatMessage {
  key?: string
}

export const rowKey = (message: KeyedMessage) => message.key ?? message.id

export const isUnsent = (message: ChatMessage): message is UnsentMessage => 'unsent' in message
/** 0 for a row that only this phone has. */
export const storedId = ({ id }: Pick<ChatMessage, 'id'>) => Number(id) || 0
/** Also while its upload runs. */
export const isSending = (message: ChatMessage) => !storedId(message) && message.status === 0
export const sameId = (one: unknown, other: unknown) => String(one) === String(other)
/** The newest message that carries the red packet. */
export const findRedpacket = (messages: ChatMessage[], rid: number) => messages.findLast(({ highmode, special }) =>
  highmode === kinds.redpacket && isRecord(special?.value) && sameId(special.value.id, rid))
export const newestId = (messages: ChatMessage[]) => Math.max(0, ...messages.map(storedId))

/** Adds messages in the order of their ids; one that is held already is replaced where it stands. */
export function placeMessages(held: ChatMessage[], messages: ChatMessage[]): ChatMessage[] {
  const news = new Map(messages.map(message => [String(message.id), message]))
  const rows = held.map((row) => {
    const message = news.get(String(row.id))
    news.delete(String(row.id))
    return message ? renewed(row, message) : row
  })
  for (const message of news.values())
    rows.splice(placeOf(rows, message), 0, message)
  return withSendersOf(messages, rows)
}

/** Whoever has changed name or picture meanwhile isn't shown as two members. */
function withSendersOf(messages: ChatMessage[], rows: ChatMessage[]): ChatMessage[] {
  const senders = new Map(messages.filter(({ uid }) => uid).map(message => [message.uid, message]))
  return rows.map((row) => {
    const { nickname, avatar } = senders.get(row.uid) ?? row
    return nickname === row.nickname && avatar === row.avatar ? row : { ...row, nickname, avatar }
  })
}

function placeOf(rows: ChatMessage[], message: ChatMessage): number {
  const id = storedId(message)
  if (!id)
    return rows.length
  const later = rows.findIndex(row => storedId(row) > id)
  if (later >= 0)
    return later
  // What is on its way will be stored after this one.
  return rows.findLastIndex(row => !isSending(row)) + 1
}

/** A newer copy of a row, with what only this phone knows of it: that the member took a message back, or heard a voice. */
function renewed(row: KeyedMessage, message: ChatMessage): KeyedMessage {
  if (isRecalled(row) && isRecalled(message))
    return row
  const isHeard = message.highmode === kinds.voice && Number(row.special?.value) !== voiceStates.unread
  return {
    ...message,
    ...isHeard && { special: { ...message.special, value: row.special.value } },
    ...row.key && { key: row.key },
  }
}

/** The stored message takes the place of the row that was shown while it was sent. */
export function settleMessage(rows: ChatMessage[], id: ChatMessage['id'], stored: ChatMessage): ChatMessage[] {
  const row = rows.find(message => sameId(message.id, id))
  const others = rows.filter(message => message !== row)
  const isread = Math.max(row?.isread ?? 0, stored.isread)
  return placeMessages(others, [{ ...stored, isread, ...row && { key: String(rowKey(row)) } }])
}

export function failMessage(rows: ChatMessage[], id: ChatMessage['id'], refused = false, answered = false): ChatMessage[] {
  return rows.map((row) => {
    if (!sameId(row.id, id) || storedId(row))
      return row
    return { ...row, status: -1, ...isUnsent(row) && { unsent: { ...row.unsent, refused, ...answered && { requestid: undefined } } } }
  })
}

/** The file of a message is with the server: what is left to send is this body. */
export const withStoredMedium = (rows: ChatMessage[], id: ChatMessage['id'], body: Record<string, unknown>) =>
  rows.map(row => sameId(row.id, id) && isUnsent(row) ? { ...row, unsent: { ...row.unsent, body, medium: undefined } } : row)

/** A voice that was playing when the phone kept its row isn't any more. */
export function withSilentVoices(rows: ChatMessage[]): ChatMessage[] {
  const sounding: unknown[] = [voiceStates.playing, voiceStates.paused]
  return rows.map(row => row.highmode === kinds.voice && sounding.includes(row.special?.value)
    ? { ...row, special: { ...row.special, value: voiceStates.played } }
    : row)
}

const faces = /<img[^>]*>/gi
const textOf = (html: string) => htmlToPlainText(html.replace(faces, '\uFFFC'))

const placeOnMap = (place: unknown) => isRecord(place) ? `${place.name} ${place.address}` : undefined

/** Whether the server holds the message although its answer never came. */
export function isStoredAs({ highmode, unsent: { body, after } }: UnsentMessage, stored: ChatMessage) {
  // People say the same thing often: what is older is another message.
  if (highmode !== stored.highmode || after === undefined || storedId(stored) <= after)
    return false
  if (highmode === kinds.location)
    return placeOnMap(body.data) === placeOnMap(stored.special?.value)
  const sent = String(body.message ?? '')
  if (!sent)
    return false
  // A medium is sent by its path and comes back with its address.
  return highmode > kinds.text ? stored.message.endsWith(sent) : textOf(stored.message) === textOf(sent)
}

/** Whether the stored message is known to be what another row has become: people say the same thing twice in a row, too. */
export function isOfAnother({ id }: UnsentMessage, stored: ChatMessage, rows: KeyedMessage[]): boolean {
  const key = rows.find(row => sameId(row.id, stored.id))?.key
  return key !== undefined && key !== id
}

/** Takes in what the server has: a message whose answer was lost isn't shown as failed beside its stored self. */
export function receiveMessages(rows: ChatMessage[], messages: ChatMessage[], uid: number): ChatMessage[] {
  const held = new Set(rows.map(({ id }) => String(id)))
  const settled = messages.reduce((unsettled, message) => {
    const isNews = message.uid === uid && !held.has(String(message.id))
    const lost = isNews && unsettled.find(row => isUnsent(row) && isStoredAs(row, message))
    return lost ? settleMessage(unsettled, lost.id, message) : unsettled
  }, rows)
  return placeMessages(settled, messages)
}

/** Messages of others that have arrived below what the member reads. */
export function countUnseen(rows: ChatMessage[], readid: number, uid: number): number {
  const read = rows.findLastIndex(row => storedId(row) > 0 && storedId(row) <= readid)
  return rows.slice(read + 1).filter(row => storedId(row) && row.uid !== uid).length
}

const separatorGap = 600

/** The time stands above the second row, and wherever ten minutes lie between two rows. */
export function hasTimeAbove(messages: ChatMessage[], index: number): boolean {
  const [previous, message] = [messages[index - 1], messages[index]]
  if (!previous || !message)
    return false
  return index === 1 || Math.abs(message.addtime - previous.addtime) >= separatorGap
}
