/** One row of the conversation list. */
export interface DialogRow {
  /** the peer's uid or the group's id; 0 for the notice conversations */
  cid: number
  type: string
  title: string
  avatar: string
  nicknametext: string
  message: string
  muted: number
  noread: number
  istop: number
  is_s: number
  is_operator: number
  /** seconds */
  addtime: number
  dateline: number
  datetime: string
  url: string
  messagePreviewRed?: boolean | number
  tags?: string
  isDraft?: boolean | string
  spct?: string
  last_message_id?: number | string
  lastMessageId?: number | string
  message_id?: number | string
  msgid?: number | string
  mid?: number | string
  /** the pending conversation that the row shows; hidden, so that copies and the snapshot go without it */
  __pendingConversation?: PendingConversation
}

/** What tells whether a row of the server shows a message already. */
export interface MessageMark {
  /** empty when the message had no id */
  mid: string
  /** seconds, 0 when the message told none */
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

/** What the store reads of a "dialog" event. */
export interface AnnouncedMessage {
  dialogtype: string
  dialogid: number | string
  mid?: number | string
  raw?: { id?: number | string, addtime?: number, dateline?: number }
  spct?: string | null
  message?: unknown
  title?: string
  avatar?: string
  cover?: string
  nickname?: string
  url?: string
  is_s?: number | string
  is_operator?: number | string
  addtime?: number
  dateline?: number
}

export interface PendingRecording {
  entry: PendingConversation | null
  /** the message was known already */
  duplicate: boolean
  persisted: boolean
}
