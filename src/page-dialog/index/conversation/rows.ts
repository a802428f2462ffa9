import { type ChatMessage, kinds, voiceStates } from '@/shared/chat'
import { htmlToPlainText } from '@/shared/chat/chatText'
import { isRecalled } from '@/shared/chat/forwardRules'
import { isRecord } from '@/shared/values'
import type { PostApi } from './conversation.dto'
import type { MediaUpload } from './uploads'

/** A message that the server hasn't stored yet, with everything that is needed to send it again. */
export interface UnsentMessage extends ChatMessage {
  unsent: {
    route: keyof PostApi
    body: Record<string, unknown>
    /** set until the message's file is uploaded; the path of the file then becomes the message */
    medium?: MediaUpload
    /** id of the newest stored message when this one was written; absent when it wasn't known yet */
    after?: number
    /** the message isn't retried automatically */
    refused?: boolean
    /** the idempotency key of the request; replaced by a new one once the server has replied */
    requestid?: string
  }
}

/** `key` is the row's key in the list. It stays the same when a sent message gets the server's id. */
interface KeyedMessage extends ChatMessage {
  key?: string
}

export const rowKey = (message: KeyedMessage) => message.key ?? message.id

export const isUnsent = (message: ChatMessage): message is UnsentMessage => 'unsent' in message
/** The server's id, 0 for a message that only this phone has. */
export const storedId = ({ id }: Pick<ChatMessage, 'id'>) => Number(id) || 0
/** True also while the message's file is being uploaded. */
export const isSending = (message: ChatMessage) => !storedId(message) && message.status === 0
export const sameId = (one: unknown, other: unknown) => String(one) === String(other)
/** The newest message with the red packet. */
export const findRedpacket = (messages: ChatMessage[], rid: number) => messages.findLast(({ highmode, special }) =>
  highmode === kinds.redpacket && isRecord(special?.value) && sameId(special.value.id, rid))
export const newestId = (messages: ChatMessage[]) => Math.max(0, ...messages.map(storedId))

/** Adds messages in the order of their ids. A message that is already in the list is replaced in its place. */
export function insertMessages(loaded: ChatMessage[], messages: ChatMessage[]): ChatMessage[] {
  const incoming = new Map(messages.map(message => [String(message.id), message]))
  const rows = loaded.map((row) => {
    const message = incoming.get(String(row.id))
    incoming.delete(String(row.id))
    return message ? updatedRow(row, message) : row
  })
  for (const message of incoming.values())
    rows.splice(insertIndexOf(rows, message), 0, message)
  return withCurrentSenders(messages, rows)
}

/** Shows the sender's current name and picture on older messages as well. */
function withCurrentSenders(messages: ChatMessage[], rows: ChatMessage[]): ChatMessage[] {
  const senders = new Map(messages.filter(({ uid }) => uid).map(message => [message.uid, message]))
  return rows.map((row) => {
    const { nickname, avatar } = senders.get(row.uid) ?? row
    return nickname === row.nickname && avatar === row.avatar ? row : { ...row, nickname, avatar }
  })
}

function insertIndexOf(rows: ChatMessage[], message: ChatMessage): number {
  const id = storedId(message)
  if (!id)
    return rows.length
  const later = rows.findIndex(row => storedId(row) > id)
  if (later >= 0)
    return later
  // Messages that are still being sent will be stored after this one.
  return rows.findLastIndex(row => !isSending(row)) + 1
}

/**
 * The server's newer copy of a row, with the state that only this phone has: a recalled message, a played voice
 * message.
 */
function updatedRow(row: KeyedMessage, message: ChatMessage): KeyedMessage {
  if (isRecalled(row) && isRecalled(message))
    return row
  const isHeard = message.highmode === kinds.voice && Number(row.special?.value) !== voiceStates.unread
  return {
    ...message,
    ...isHeard && { special: { ...message.special, value: row.special.value } },
    ...row.key && { key: row.key },
  }
}

/** Replaces the temporary row of a sent message with the stored message. */
export function settleMessage(rows: ChatMessage[], id: ChatMessage['id'], stored: ChatMessage): ChatMessage[] {
  const row = rows.find(message => sameId(message.id, id))
  const others = rows.filter(message => message !== row)
  const isread = Math.max(row?.isread ?? 0, stored.isread)
  return insertMessages(others, [{ ...stored, isread, ...row && { key: String(rowKey(row)) } }])
}

export function failMessage(rows: ChatMessage[], id: ChatMessage['id'], refused = false, answered = false): ChatMessage[] {
  return rows.map((row) => {
    if (!sameId(row.id, id) || storedId(row))
      return row
    return { ...row, status: -1, ...isUnsent(row) && { unsent: { ...row.unsent, refused, ...answered && { requestid: undefined } } } }
  })
}

/** The file of a message is uploaded. Only the request with this body is left to send. */
export const withUploadedFile = (rows: ChatMessage[], id: ChatMessage['id'], body: Record<string, unknown>) =>
  rows.map(row => sameId(row.id, id) && isUnsent(row) ? { ...row, unsent: { ...row.unsent, body, medium: undefined } } : row)

/** Resets voice messages that were playing when their rows were cached. */
export function withVoicesStopped(rows: ChatMessage[]): ChatMessage[] {
  const activeStates: unknown[] = [voiceStates.playing, voiceStates.paused]
  return rows.map(row => row.highmode === kinds.voice && activeStates.includes(row.special?.value)
    ? { ...row, special: { ...row.special, value: voiceStates.played } }
    : row)
}

const images = /<img[^>]*>/gi
const textOf = (html: string) => htmlToPlainText(html.replace(images, '\uFFFC'))

const locationText = (place: unknown) => isRecord(place) ? `${place.name} ${place.address}` : undefined

/** Whether a stored message is the unsent one, whose reply was lost. */
export function isStoredAs({ highmode, unsent: { body, after } }: UnsentMessage, stored: ChatMessage) {
  // Members often write the same text again, so an older message isn't this one.
  if (highmode !== stored.highmode || after === undefined || storedId(stored) <= after)
    return false
  if (highmode === kinds.location)
    return locationText(body.data) === locationText(stored.special?.value)
  const sent = String(body.message ?? '')
  if (!sent)
    return false
  // A file is sent as a path, and the server returns its full address.
  return highmode > kinds.text ? stored.message.endsWith(sent) : textOf(stored.message) === textOf(sent)
}

/** Whether the stored message belongs to another row. Members may write the same text twice in a row. */
export function isOfAnother({ id }: UnsentMessage, stored: ChatMessage, rows: KeyedMessage[]): boolean {
  const key = rows.find(row => sameId(row.id, stored.id))?.key
  return key !== undefined && key !== id
}

/** Adds messages from the server. An unsent message whose reply was lost is replaced by its stored copy. */
export function receiveMessages(rows: ChatMessage[], messages: ChatMessage[], uid: number): ChatMessage[] {
  const knownIds = new Set(rows.map(({ id }) => String(id)))
  const settled = messages.reduce((unsettled, message) => {
    const isNews = message.uid === uid && !knownIds.has(String(message.id))
    const lost = isNews && unsettled.find(row => isUnsent(row) && isStoredAs(row, message))
    return lost ? settleMessage(unsettled, lost.id, message) : unsettled
  }, rows)
  return insertMessages(settled, messages)
}

/** The number of other members' messages after the last one that was read. */
export function countUnseen(rows: ChatMessage[], readid: number, uid: number): number {
  const read = rows.findLastIndex(row => storedId(row) > 0 && storedId(row) <= readid)
  return rows.slice(read + 1).filter(row => storedId(row) && row.uid !== uid).length
}

/** seconds */
const TIME_SEPARATOR_GAP = 600

/** The time is shown above the second row, and between two rows that are ten minutes apart. */
export function hasTimeAbove(messages: ChatMessage[], index: number): boolean {
  const [previous, message] = [messages[index - 1], messages[index]]
  if (!previous || !message)
    return false
  return index === 1 || Math.abs(message.addtime - previous.addtime) >= TIME_SEPARATOR_GAP
}
