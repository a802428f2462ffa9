import { core } from '@/core'
import { messageId } from '@/core/pending/messageIds'
import { previewText } from '@/core/pending/recording'
import { covers, linkPendingConversation, type PendingConversation } from '@/core/pendingConversations'
import { positiveInteger } from '@/core/positiveInteger'
import { qamsocket } from '@/qamsocket'
import { resolveMessagePreviewRed } from '@/utils/chat/redpacketPreview'
import { formatMessagePreview } from './messagePreview'
import { rowKey, type DialogRow } from './types'

export const isPinned = (row: Pick<DialogRow, 'istop'>) => positiveInteger(row.istop) > 0

/** The wallet's and the tasks' notices, which every list has. */
export const isNotice = ({ type }: Pick<DialogRow, 'type'>) => type === 'wallet_notice' || type === 'task_notice'

export const findRow = (rows: DialogRow[], key: string) => rows.find(row => rowKey(row) === key)

/** A new row with these changes; the pending conversation that it shows stays with it. */
export function changedRow(row: DialogRow, changes: Partial<DialogRow>, pending = row.__pendingConversation): DialogRow {
  const next = { ...row, ...changes }
  return pending ? linkPendingConversation(next, pending) : next
}

/** Where something has just happened: a pinned row goes to the very top, any other right below the pinned ones. */
export function withRowOnTop(rows: DialogRow[], row: DialogRow): DialogRow[] {
  const others = rows.filter(other => rowKey(other) !== rowKey(row))
  const firstPlain = others.findIndex(other => !isPinned(other))
  const place = isPinned(row) ? 0 : firstPlain < 0 ? others.length : firstPlain
  return [...others.slice(0, place), row, ...others.slice(place)]
}

export type AnnouncedMessage = Pick<PendingConversation, 'mid' | 'messageTime' | 'preview'>

interface MessageNews {
  mid?: number | string
  raw?: { id?: number | string, addtime?: number, dateline?: number }
  addtime?: number
  dateline?: number
  spct?: string
}

export function announcedMessage({ mid, raw, addtime, dateline, spct }: MessageNews): AnnouncedMessage {
  return {
    mid: messageId(mid) || messageId(raw?.id),
    messageTime: [raw?.addtime, raw?.dateline, addtime, dateline].map(positiveInteger).find(Boolean) ?? 0,
    preview: previewText(spct),
  }
}

/** The row, fresh from the server or merged with what was pending, has counted the message already. */
export function hasCounted(row: DialogRow | undefined, message: AnnouncedMessage): boolean {
  return row !== undefined
    && (Boolean(row.__pendingConversation?.mids.includes(message.mid)) || covers(row, message))
}

/** By their fields, of which there may be more on one side. */
function isSame(row: DialogRow, old: DialogRow) {
  return row.__pendingConversation === old.__pendingConversation
    && Object.entries({ ...old, ...row }).every(([field, value]) => old[field as keyof DialogRow] === value)
}

/**
 * A row as the list keeps it. `old` is the same conversation's row until now: only the phone knows of drafts.
 * A row that says nothing new stays the same record and isn't drawn again.
 */
export function shownRow(row: DialogRow, old: DialogRow | undefined): DialogRow {
  const message = formatMessagePreview(row.message, core.userinfo.uid)
  const next = changedRow(row, {
    message,
    messagePreviewRed: resolveMessagePreviewRed(undefined, message),
    isDraft: old?.isDraft ?? row.isDraft,
    // The open chat shows its messages, whether or not the server knows yet.
    noread: rowKey(row) === qamsocket.ChatId ? 0 : row.noread,
  })
  return old && isSame(next, old) ? old : next
}
