/*
 * Turns a message event into a pending entry and merges it with the entry stored for the same
 * conversation. The message's id decides whether it is a repeat, which must not raise the unread
 * count. The merged entry is returned even if it could not be stored, so a caller can still show
 * it. Previews are normalised here in the same way as the server's rows are when the two are
 * compared.
 */
import type { DialogRow } from '@/shared/chat'
import { textOf } from '@/shared/values'
import { type PendingContext, pendingKey, readEntries, writeEntries } from './entries'
import { compareIds, joinIds, messageId } from './messageIds'
import type { AnnouncedMessage, MessageMark, PendingConversation, PendingRecording } from './types'

interface RecordingOptions {
  /** milliseconds */
  now?: number
  muted?: boolean
  unread?: boolean
  url?: string
}

/** The text for comparisons, with its white space collapsed. */
export function normalizePreview(value: unknown): string {
  return textOf(value).replace(/\s+/g, ' ').trim()
}

export function markOf(news: Partial<AnnouncedMessage>): MessageMark {
  const { mid, raw, addtime, dateline } = news
  // An id of 0 counts as none, so raw.id takes over. The time falls back in the same manner and
  // ends at 0. An spct that is present, even as null, is used instead of message.
  return {
    mid: messageId(mid) || messageId(raw?.id),
    messageTime: raw?.addtime || raw?.dateline || addtime || dateline || 0,
    preview: normalizePreview('spct' in news ? news.spct : news.message),
  }
}

function titleOf(event: AnnouncedMessage, group: boolean) {
  if (event.title)
    return event.title
  return group ? '群聊' : event.nickname || '新消息'
}

function newRow(event: AnnouncedMessage, type: string, time: number, options: RecordingOptions): DialogRow {
  const group = type === 'group'
  return {
    cid: event.dialogid,
    type,
    avatar: (group && event.cover) || event.avatar || '',
    title: titleOf(event, group),
    nicknametext: group && event.nickname ? `${event.nickname}：` : '',
    message: String(event.spct ?? ''),
    muted: options.muted ? 1 : 0,
    datetime: '刚刚',
    addtime: time,
    dateline: time,
    noread: options.unread === false ? 0 : 1,
    url: options.url || event.url || '',
    istop: 0,
    is_s: event.is_s ?? 0,
    is_operator: event.is_operator ?? 0,
  }
}

function newEntry(key: string, event: AnnouncedMessage, receivedAt: number, options: RecordingOptions): PendingConversation {
  // Without a message time the row gets the time of receipt in seconds, so 1700000000000 ms
  // becomes 1700000000. The entry's messageTime stays 0, which marks it as unknown.
  const mark = markOf(event)
  return {
    ...mark,
    key,
    type: event.dialogtype,
    cid: event.dialogid,
    mids: joinIds([], [mark.mid]),
    receivedAt,
    unreadDelta: options.unread === false ? 0 : 1,
    row: newRow(event, event.dialogtype, mark.messageTime || Math.floor(receivedAt / 1000), options),
  }
}

function isKnown(entry: PendingConversation, mid: string) {
  // If the latest id is 120, then 98 is known and 121 is new. Ids that can't be ordered, such as
  // a1 and a2, are known only if they are among the mids.
  return mid !== '' && (entry.mids.includes(mid) || (compareIds(mid, entry.mid) ?? 1) <= 0)
}

/** Remembers the conversation of a message that the socket delivered; never throws. */
export function recordPendingConversation(event: AnnouncedMessage, context: PendingContext, options: RecordingOptions = {}): PendingRecording {
  const key = pendingKey(event.dialogtype, event.dialogid)
  if (!key)
    return { entry: null, duplicate: false, persisted: false }

  const { now: receivedAt = Date.now() } = options
  const entries = readEntries(context, receivedAt)
  const known = entries[key]
  const fresh = newEntry(key, event, receivedAt, options)
  const duplicate = known !== undefined && isKnown(known, fresh.mid)

  // With two unread messages, a new one makes three and a repeat leaves two. A repeat keeps the
  // known message and row, yet still renews receivedAt and thereby the entry's life.
  const entry = known
    ? {
        ...(duplicate ? known : fresh),
        mids: joinIds(known.mids, fresh.mids),
        unreadDelta: known.unreadDelta + (duplicate ? 0 : fresh.unreadDelta),
        receivedAt: Math.max(known.receivedAt, receivedAt),
      }
    : fresh
  return { entry, duplicate, persisted: writeEntries(context, { ...entries, [key]: entry }) }
}
