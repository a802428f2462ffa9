import type { DialogRow } from '@/shared/chat'
import { type PendingContext, readEntries, writeEntries } from './entries'
import { compareIds, joinIds, messageId } from './messageIds'
import { normalizePreview } from './recording'
import type { MessageMark, PendingConversation } from './types'

interface ReconcileOptions {
  /** milliseconds */
  now?: number
  /** the rows come from the server: entries that they include are removed */
  authoritative?: boolean
  /** the rows that the list shows now */
  currentDialogs?: DialogRow[]
}

/* Lists may have thousands of rows, so the functions for each row avoid conversions and new strings. */

function rowTime({ addtime, dateline }: DialogRow) {
  return addtime > 0 ? addtime : dateline > 0 ? dateline : 0
}

/** A number that identifies a private or group chat; 0 for other rows. */
function chatNumber({ type, cid }: Pick<DialogRow, 'type' | 'cid'>): number {
  return type === 'normal' ? cid : type === 'group' ? -cid : 0
}

/** Not enumerable, so that copies and stored rows don't include the entry. */
export function linkPendingConversation(row: DialogRow, entry: PendingConversation): DialogRow {
  return Object.defineProperty(row, '__pendingConversation', { value: entry, enumerable: false, writable: true, configurable: true })
}

/** Undefined if the server doesn't tell. */
export const lastMessageId = (row: DialogRow) => [row.last_message_id, row.lastMessageId, row.message_id, row.msgid, row.mid].map(messageId).find(Boolean)

/** Whether the server's row already includes the message, judged by its id. */
export function reachesMessage(row: DialogRow, mid: string): boolean {
  const serverId = lastMessageId(row)
  return serverId !== undefined && mid !== '' && (serverId === mid || (compareIds(serverId, mid) ?? -1) >= 0)
}

/** Whether the server's row already includes the message or a later one. */
export function covers(row: DialogRow, { mid, messageTime, preview }: MessageMark): boolean {
  if (reachesMessage(row, mid))
    return true

  const samePreview = normalizePreview(row.spct ?? row.message) === preview
  const time = rowTime(row)
  if (time && messageTime)
    return time > messageTime || (time === messageTime && samePreview)
  return !messageTime && preview !== '' && samePreview
}

/** ms by which the server's list may be behind the socket */
export const MAX_LIST_LAG = 3000

/**
 * Another text in the same second is an earlier message only as long as the list may be behind. After that it is the
 * member's own answer, or the line of a recall.
 */
const isOvertaken = (row: DialogRow, entry: PendingConversation, now = Date.now()) =>
  !lastMessageId(row) && rowTime(row) === entry.messageTime && now - entry.receivedAt >= MAX_LIST_LAG

/** Merges the stored entry with the one of a row, which may have a message that could not be stored. */
function combine(stored: PendingConversation | undefined, linked: PendingConversation): PendingConversation {
  if (!stored)
    return linked
  const timeOf = (entry: PendingConversation) => entry.messageTime || Math.floor(entry.receivedAt / 1000)
  // If the stored entry has every message of the linked one, it is newer and may have been read since.
  const storedIsNewer = linked.mids.every(id => stored.mids.includes(id))
  return {
    ...(timeOf(linked) > timeOf(stored) ? linked : stored),
    mids: joinIds(stored.mids, linked.mids),
    unreadDelta: storedIsNewer ? stored.unreadDelta : Math.max(stored.unreadDelta, linked.unreadDelta),
    receivedAt: Math.max(stored.receivedAt, linked.receivedAt),
  }
}

/** The row of the list, updated with the entry's message. */
function pendingRow(entry: PendingConversation, base: DialogRow | undefined): DialogRow {
  const { message, nicknametext, datetime, addtime, dateline } = entry.row
  const counted = base ? base.noread - (base.__pendingConversation?.unreadDelta ?? 0) : 0
  const row = { ...entry.row, ...base, message, nicknametext, datetime, addtime, dateline, noread: entry.unreadDelta + Math.max(0, counted) }
  return linkPendingConversation(row, entry)
}

/** The first row of each conversation and its index. Notice rows may repeat. */
function withoutRepeats(rows: DialogRow[]) {
  const dialogs: DialogRow[] = []
  const places = new Map<number, number>()
  for (const row of rows) {
    const chat = chatNumber(row)
    if (places.has(chat))
      continue
    if (chat)
      places.set(chat, dialogs.length)
    dialogs.push(row)
  }
  return { dialogs, places }
}

export const isPinned = ({ istop }: Pick<DialogRow, 'istop'>): boolean => istop > 0

function inListOrder(a: DialogRow, b: DialogRow) {
  return Number(isPinned(b)) - Number(isPinned(a)) || rowTime(b) - rowTime(a)
}

/** Merges pending conversations into the server's rows, and removes those that the rows already include. */
export function reconcilePendingConversations(serverRows: DialogRow[], context: PendingContext, options: ReconcileOptions = {}) {
  const { now, authoritative = false, currentDialogs = [] } = options
  const stored = readEntries(context, now)
  const entries = new Map(Object.entries(stored))

  for (const { __pendingConversation: linked } of currentDialogs) {
    if (linked)
      entries.set(linked.key, combine(entries.get(linked.key), linked))
  }

  const { dialogs, places } = withoutRepeats(serverRows)
  if (!entries.size)
    return { dialogs: dialogs.sort(inListOrder), acknowledged: [] }

  const acknowledged: string[] = []
  for (const [key, entry] of entries) {
    const chat = chatNumber(entry)
    const index = places.get(chat) ?? -1
    const shown = dialogs[index]
    if (authoritative && shown && (covers(shown, entry) || isOvertaken(shown, entry, now))) {
      acknowledged.push(key)
      continue
    }
    const row = pendingRow(entry, shown ?? currentDialogs.find(row => chatNumber(row) === chat))
    if (shown)
      dialogs[index] = row
    else
      dialogs.push(row)
  }

  if (acknowledged.length) {
    for (const key of acknowledged)
      delete stored[key]
    writeEntries(context, stored)
  }
  return { dialogs: dialogs.sort(inListOrder), acknowledged }
}
