import { core } from '@/core'
import { type DialogRow, conversationKey } from '@/shared/chat'
import { covers, isPinned, linkPendingConversation, type MessageMark } from '@/core/pendingConversations'
import { qamsocket } from '@/qamsocket'
import { resolveMessagePreviewRed } from '@/utils/chat/redpacketPreview'
import { hasDraft } from './drafts'
import { formatMessagePreview } from './messagePreview'

/** Keys are made only for the few rows that may be meant: there may be thousands, and each message looks for its own. */
export function findRow(rows: DialogRow[], key: string): DialogRow | undefined {
  const cid = Number(/\d*$/.exec(key)?.[0])
  return rows.find(row => Number(row.cid || 0) === cid && conversationKey(row) === key)
}

/** A new row with these changes; the pending conversation that it shows stays with it. */
export function changedRow(row: DialogRow, changes: Partial<DialogRow>, pending = row.__pendingConversation): DialogRow {
  const next = { ...row, ...changes }
  return pending ? linkPendingConversation(next, pending) : next
}

/** Where something has just happened: a pinned row goes to the very top, any other right below the pinned ones. */
export function withRowOnTop(rows: DialogRow[], row: DialogRow): DialogRow[] {
  const others = withoutRow(rows, conversationKey(row))
  const firstPlain = others.findIndex(other => !isPinned(other))
  const place = isPinned(row) ? 0 : firstPlain < 0 ? others.length : firstPlain
  others.splice(place, 0, row)
  return others
}

/** A new list in any case. */
export function withoutRow(rows: DialogRow[], key: string): DialogRow[] {
  const gone = findRow(rows, key)
  return rows.filter(row => row !== gone)
}

/** The row, fresh from the server or merged with what was pending, has counted the message already. */
export function hasCounted(row: DialogRow | undefined, mark: MessageMark): boolean {
  return row !== undefined
    && (Boolean(row.__pendingConversation?.mids.includes(mark.mid)) || covers(row, mark))
}

/**
 * A fetched row as the list keeps it. Its texts are made when it is drawn: a long list brings thousands of rows that
 * nobody looks at.
 */
export function listedRow(row: DialogRow): DialogRow {
  // The open chat shows its messages, whether or not the server knows yet.
  const isOpen = qamsocket.ChatId !== '' && conversationKey(row) === qamsocket.ChatId
  const isOutdated = row.messagePreviewRed !== undefined || row.isDraft !== undefined
  return isOpen || isOutdated
    ? changedRow(row, { messagePreviewRed: undefined, isDraft: undefined, noread: isOpen ? 0 : row.noread })
    : row
}

/** A row with the texts that it shows. */
export function shownRow(row: DialogRow): DialogRow {
  const { messagePreviewRed, isDraft = hasDraft(row) } = row
  if (messagePreviewRed !== undefined)
    return row.isDraft === undefined ? changedRow(row, { isDraft }) : row
  const message = formatMessagePreview(row.message, core.userinfo.uid)
  return changedRow(row, { message, messagePreviewRed: resolveMessagePreviewRed(undefined, message), isDraft })
}

/** By their fields, of which there may be more on one side. */
export function isSameRow(row: DialogRow, old: DialogRow): boolean {
  const fields = Object.keys(row) as (keyof DialogRow)[]
  return fields.length === Object.keys(old).length && fields.every(field => old[field] === row[field])
}
