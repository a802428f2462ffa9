import type { DialogRow } from '@/shared/chat'

/** Identifies a message, to tell whether a row of the server includes it. */
export interface MessageMark {
  /** empty when the message had no id */
  mid: string
  /** seconds, 0 if unknown */
  messageTime: number
  preview: string
}

/** A conversation that the socket announced and the server's list doesn't show yet, with its latest message. */
export interface PendingConversation extends MessageMark {
  key: string
  type: string
  cid: number
  mids: string[]
  /** milliseconds */
  receivedAt: number
  unreadDelta: number
  row: DialogRow
}

declare module '@/shared/chat' {
  interface DialogRow {
    /** the pending conversation that the row shows; not enumerable, so that copies and the snapshot don't include it */
    __pendingConversation?: PendingConversation
  }
}

/** What the store reads of a "dialog" event. */
export interface AnnouncedMessage {
  dialogtype: string
  dialogid: number
  mid?: number | string
  raw?: { id?: number | string, addtime?: number, dateline?: number }
  spct?: string | null
  message?: unknown
  title?: string
  avatar?: string
  cover?: string
  nickname?: string
  url?: string
  is_s?: number
  is_operator?: number
  addtime?: number
  dateline?: number
}

export interface PendingRecording {
  entry: PendingConversation | null
  /** the message was known already */
  duplicate: boolean
  persisted: boolean
}
