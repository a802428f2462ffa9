import { core } from '@/core'
import { type DialogRow, conversationKey } from '@/core/chat'
import { covers, isPinned, linkPendingConversation, type MessageMark } from '@/core/pendingConversations'
import { qamsocket } from '@/qamsocket'
import { resolveMessagePreviewRed } from '@/utils/chat/redpacketPreview'
import { draftText } from './drafts'
import { formatMessagePreview } from './messagePreview'

export const findRow = (rows: DialogRow[], key: string) => rows.find(row => conversationKey(row) === key)

/** A new row with these changes; the pending conversation that it shows stays with it. */
export function changedRow(row: DialogRow, changes: Partial<DialogRow>, pending = row.__pendingConversation): DialogRow {
  const next = { ...row, ...changes }
  return pending ? linkPendingConversation(next, pending) : next
}

/** Where something has just happened: a pinned row goes to the very top, any other right below the pinned ones. */
export function withRowOnTop(rows: DialogRow[], row: DialogRow): DialogRow[] {
  const key = conversationKey(row)
  const others = rows.filter(other => conversationKey(other) !== key)
  const firstPlain = others.findIndex(other => !isPinned(other))
  const place = isPinned(row) ? 0 : firstPlain < 0 ? others.length : firstPlain
  return [...others.slice(0, place), row, ...others.slice(place)]
}

/** The row, fresh from the server or merged with what was pending, has counted the message already. */
export function hasCounted(row: DialogRow | undefined, mark: MessageMark): boolean {
  return row !== undefined
    && (Boolean(row.__pendingConversation?.mids.includes(mark.mid)) || covers(row, mark))
}

/** By their fields, of which there may be more on one side. A long list compares thousands, so nothing is copied. */
function isSame(row: DialogRow, old: DialogRow) {
  const fields = Object.keys(row) as (keyof DialogRow)[]
  return row.__pendingConversation === old.__pendingConversation
    && fields.length === Object.keys(old).length
    && fields.every(field => old[field] === row[field])
}

/**
 * A row as the list keeps it. `old` is the same conversation's row until now.
 * A row that says nothing new stays the same record and isn't drawn again.
 */
export function shownRow(row: DialogRow, old: DialogRow | undefined): DialogRow {
  const message = formatMessagePreview(row.message, core.userinfo.uid)
  const next = changedRow(row, {
    message,
    messagePreviewRed: resolveMessagePreviewRed(undefined, message),
    isDraft: draftText(row),
    // The open chat shows its messages, whether or not the server knows yet.
    noread: conversationKey(row) === qamsocket.ChatId ? 0 : row.noread,
  })
  return old && isSame(next, old) ? old : next
}
