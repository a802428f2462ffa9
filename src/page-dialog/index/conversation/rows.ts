import type { OutboxMessage } from '@/core/outbox'
import { type ChatMessage, kinds, voiceStates } from '@/shared/chat'
import { isRecalled } from '@/shared/chat/forwardRules'
import { isRecord, textOf, toInteger } from '@/shared/values'
import { type MessagePage, hasContentOf } from '@/utils/chat/storedMessages'

/** A message with what only this phone knows about its row. */
export interface Row extends ChatMessage {
  /** the row's key in the list; it stays the same when a sent message gets the server's id */
  key?: string
  /** for a line that the server doesn't have: the message that it follows */
  after?: number
  /** how the row is shown if a recall without an answer turns out to have succeeded */
  recalled?: ChatMessage
}

export const rowKey = (message: Row) => message.key ?? message.id

/** Unique also among the messages of other tabs and of earlier runs of the app. */
export const temporaryId = () => `temp${Date.now()}${crypto.getRandomValues(new Uint32Array(1))[0]}` as const

/** The server's id, 0 for a message that only this phone has. */
export const storedId = ({ id }: Pick<ChatMessage, 'id'>) => Number(id) || 0
export const sameId = (one: unknown, other: unknown) => textOf(one) === textOf(other)
/** The newest message with the red packet. */
export const findRedpacket = (messages: ChatMessage[], rid: number) => messages.findLast(({ highmode, special }) =>
  highmode === kinds.redpacket && isRecord(special?.value) && sameId(special.value.id, rid))
export const newestId = (messages: ChatMessage[]) => Math.max(0, ...messages.map(storedId))

const orderOf = (row: Row) => storedId(row) || (row.after ?? 0) + 0.5

/** Sorts the rows in place. */
export const inOrder = (rows: Row[]) => rows.sort((one, other) => orderOf(one) - orderOf(other))

/** Adds messages in the order of their ids. A message that is already in the list is replaced. */
export function insertMessages(loaded: Row[], messages: Row[]): Row[] {
  const rows = new Map(loaded.map(row => [String(row.id), row]))
  for (const message of messages) {
    const row = rows.get(String(message.id))
    rows.set(String(message.id), row ? updatedRow(row, message) : message)
  }
  return withCurrentSenders(messages, inOrder([...rows.values()]))
}

/** The server's messages in place of the loaded ones, with the lines and states that only this phone has. */
export function replaceMessages(loaded: Row[], messages: Row[]): Row[] {
  const ids = new Set(messages.map(storedId))
  return insertMessages(loaded.filter(row => !storedId(row) || ids.has(storedId(row))), messages)
}

/** Removes the messages up to `cleared`, which the member has cleared on this phone. */
export function withoutCleared(page: MessagePage, cleared: number): MessagePage {
  const messages = page.messages.filter(row => !storedId(row) || storedId(row) > cleared)
  return messages.length === page.messages.length ? page : { messages, firstid: 0 }
}

/** Shows the sender's current name and picture on older messages as well. */
function withCurrentSenders(messages: ChatMessage[], rows: ChatMessage[]): ChatMessage[] {
  const senders = new Map(messages.filter(({ uid }) => uid).map(message => [message.uid, message]))
  return rows.map((row) => {
    const { nickname, avatar } = senders.get(row.uid) ?? row
    return nickname === row.nickname && avatar === row.avatar ? row : { ...row, nickname, avatar }
  })
}

/**
 * Another copy of a row, with the state that only this phone has: a played voice message, the text of a recalled one. The
 * copy may be the older one, but no recall and no reading is ever undone.
 */
function updatedRow(row: Row, message: Row): Row {
  if (isRecalled(row))
    return row
  if (row.recalled && isRecalled(message))
    return row.recalled
  const isHeard = message.highmode === kinds.voice && toInteger(row.special?.value) !== voiceStates.unread
  return {
    ...message,
    isread: Math.max(row.isread, message.isread),
    ...isHeard && { special: { ...message.special, value: row.special.value } },
    ...row.key && { key: row.key },
  }
}

/** Resets voice messages that were playing when their rows were cached. */
export function withVoicesStopped(rows: ChatMessage[]): ChatMessage[] {
  const activeStates: unknown[] = [voiceStates.playing, voiceStates.paused]
  return rows.map(row => row.highmode === kinds.voice && activeStates.includes(row.special?.value)
    ? { ...row, special: { ...row.special, value: voiceStates.played } }
    : row)
}

/** Whether a stored message is the one that was posted without an answer. */
export function isStoredAs({ uid, tried, after, row, body }: OutboxMessage, stored: ChatMessage): boolean {
  // Members often write the same text again, so an older message isn't this one.
  return !!tried && stored.uid === uid && storedId(stored) > after && hasContentOf(stored, row.highmode, body)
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
