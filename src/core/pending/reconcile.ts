import type { DialogRow } from '@/shared/chat'
import { type PendingContext, readEntries, writeEntries } from './entries'
import { compareIds, joinIds, messageId } from './messageIds'
import { normalizePreview } from './recording'
import type { MessageMark, PendingConversation } from './types'

interface ReconcileOptions {
  /** milliseconds */
  now?: number
  /** the rows come fresh from the server: what they show needs no entry any more */
  authoritative?: boolean
  /** the rows that the list shows now */
  currentDialogs?: DialogRow[]
}

/* A list may have thousands of rows: what is asked of each of them converts nothing and makes no text. */

function rowTime({ addtime, dateline }: DialogRow) {
  return addtime > 0 ? addtime : dateline > 0 ? dateline : 0
}

/** One for each private or group chat, 0 for all else. */
function chatNumber({ type, cid }: Pick<DialogRow, 'type' | 'cid'>): number {
  return type === 'normal' ? cid : type === 'group' ? -cid : 0
}

/** Hidden, so that copying or storing the row leaves the entry behind. */
export function linkPendingConversation(row: DialogRow, entry: PendingConversation): DialogRow {
  return Object.defineProperty(row, '__pendingConversation', { value: entry, enumerable: false, writable: true, configurable: true })
}

/** By its id, the message is the server row's last one or older. */
export function reachesMessage(row: DialogRow, mid: string): boolean {
  const serverId = [row.last_message_id, row.lastMessageId, row.message_id, row.msgid, row.mid].map(messageId).find(Boolean)
  return serverId !== undefined && mid !== '' && (serverId === mid || (compareIds(serverId, mid) ?? -1) >= 0)
}

/** The server's row shows the message, or a later one. */
export function covers(row: DialogRow, { mid, messageTime, preview }: MessageMark): boolean {
  if (reachesMessage(row, mid))
    return true

  const samePreview = normalizePreview(row.spct ?? row.message) === preview
  const time = rowTime(row)
  if (time && messageTime)
    return time > messageTime || (time === messageTime && samePreview)
  return !messageTime && preview !== '' && samePreview
}

/** A row's own entry may know a message that could not be stored. */
function combine(stored: PendingConversation | undefined, linked: PendingConversation): PendingConversation {
  if (!stored)
    return linked
  const timeOf = (entry: PendingConversation) => entry.messageTime || Math.floor(entry.receivedAt / 1000)
  // The stored entry that knows every message of the link is the later word: it may have been read since.
  const storedKnowsAll = linked.mids.every(id => stored.mids.includes(id))
  return {
    ...(timeOf(linked) > timeOf(stored) ? linked : stored),
    mids: joinIds(stored.mids, linked.mids),
    unreadDelta: storedKnowsAll ? stored.unreadDelta : Math.max(stored.unreadDelta, linked.unreadDelta),
    receivedAt: Math.max(stored.receivedAt, linked.receivedAt),
  }
}

/** The row with the entry's message over what the list knows of the conversation. */
function pendingRow(entry: PendingConversation, base: DialogRow | undefined): DialogRow {
  const { message, nicknametext, datetime, addtime, dateline } = entry.row
  const counted = base ? base.noread - (base.__pendingConversation?.unreadDelta ?? 0) : 0
  const row = { ...entry.row, ...base, message, nicknametext, datetime, addtime, dateline, noread: entry.unreadDelta + Math.max(0, counted) }
  return linkPendingConversation(row, entry)
}

/** Of each conversation the first row, and where it stands. Notices may repeat. */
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

/** Shows pending conversations among the server's rows, and forgets those that the server shows itself. */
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
    if (authoritative && shown && covers(shown, entry)) {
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
