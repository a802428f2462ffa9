import { core } from '@/core'
import { clearedMark } from '@/core/conversationCache'
import { covers, isPinned, lastMessageId, linkPendingConversation, type MessageMark } from '@/core/pendingConversations'
import { qamsocket } from '@/qamsocket'
import { type DialogRow, conversationKey } from '@/shared/chat'
import { resolveMessagePreviewRed } from '@/utils/chat/redpacketPreview'
import { hasDraft } from './drafts'
import { formatMessagePreview } from './messagePreview'

export function newRow(type: string, cid: number): DialogRow {
  const muted = Number(qamsocket.mutedIds.includes(conversationKey({ type, cid })))
  const url = core.page('dialog/index', { cid, type })
  return { cid, type, title: '', avatar: '', nicknametext: '', message: '', muted, noread: 0, istop: 0, is_s: 0, is_operator: 0, addtime: 0, dateline: 0, datetime: '', url }
}

/** Finds a row by its key. Comparing ids first avoids building the keys of thousands of rows for each message. */
export function findRow(rows: DialogRow[], key: string): DialogRow | undefined {
  const cid = Number(/\d*$/.exec(key)?.[0])
  return rows.find(row => Number(row.cid || 0) === cid && conversationKey(row) === key)
}

/** Returns a changed copy of the row, which keeps its link to the pending conversation. */
export function changedRow(row: DialogRow, changes: Partial<DialogRow>, pending = row.__pendingConversation): DialogRow {
  const next = { ...row, ...changes }
  return pending ? linkPendingConversation(next, pending) : next
}

/** The row without its pending conversation. It keeps the id of the message, which must not count again. */
export function settledRow(row: DialogRow, { mid }: MessageMark): DialogRow {
  return { ...row, last_message_id: mid }
}

/** Moves a row up after new activity: pinned rows to the top, others below the pinned ones. */
export function withRowOnTop(rows: DialogRow[], row: DialogRow): DialogRow[] {
  const others = withoutRow(rows, conversationKey(row))
  const firstPlain = others.findIndex(other => !isPinned(other))
  const place = isPinned(row) ? 0 : firstPlain < 0 ? others.length : firstPlain
  others.splice(place, 0, row)
  return others
}

/** Always returns a new list. */
export function withoutRow(rows: DialogRow[], key: string): DialogRow[] {
  const gone = findRow(rows, key)
  const others = rows.slice()
  if (gone)
    others.splice(rows.indexOf(gone), 1)
  return others
}

/** Whether the row already includes a message, either from the server or from the pending conversation. */
export function hasCounted(row: DialogRow | undefined, mark: MessageMark): boolean {
  return row !== undefined
    && (Boolean(row.__pendingConversation?.mids.includes(mark.mid)) || covers(row, mark))
}

/**
 * Prepares a fetched row for the list. The texts are formatted only when the row is shown, because most of the thousands
 * of rows never are.
 */
export function listedRow(row: DialogRow): DialogRow {
  // The messages of the open chat are read, even if the server doesn't know that yet.
  const isOpen = qamsocket.ChatId !== '' && conversationKey(row) === qamsocket.ChatId
  const isOutdated = row.messagePreviewRed !== undefined || row.isDraft !== undefined
  return isOpen || isOutdated
    ? changedRow(row, { messagePreviewRed: undefined, isDraft: undefined, noread: isOpen ? 0 : row.noread })
    : row
}

/** The id of the row's last message; NaN if neither the server nor the socket has told it. */
export const lastId = (row: DialogRow) => Number(row.__pendingConversation?.mid || lastMessageId(row))

/** Whether the last message that the server knows is one that the member has cleared on this phone. */
function isCleared(row: DialogRow): boolean {
  const { id, addtime } = clearedMark(row.type, row.cid)
  const last = lastId(row)
  return id > 0 && (last ? last <= id : (row.addtime || row.dateline) <= addtime && !row.noread)
}

/** Adds the formatted texts to a row that is shown. */
export function shownRow(row: DialogRow): DialogRow {
  const { messagePreviewRed, isDraft = hasDraft(row) } = row
  if (messagePreviewRed !== undefined)
    return row.isDraft === undefined ? changedRow(row, { isDraft }) : row
  if (isCleared(row))
    return changedRow(row, { message: '', nicknametext: '', messagePreviewRed: false, isDraft })
  const message = formatMessagePreview(row.message, core.userinfo.uid)
  return changedRow(row, { message, messagePreviewRed: resolveMessagePreviewRed(undefined, message), isDraft })
}

/** Compares the fields of two rows. */
export function isSameRow(row: DialogRow, old: DialogRow): boolean {
  const fields = Object.keys(row) as (keyof DialogRow)[]
  return fields.length === Object.keys(old).length && fields.every(field => old[field] === row[field])
}
