/** A red packet that the member hasn't opened yet. */
export interface PendingRedpacketItem {
  /** the red packet */
  rid: number
  /** the message that carries it */
  mid: number
  /** the conversation */
  cid: number
  /** "group", or anything else for a private chat */
  scene: string
  /** the conversation's type */
  ctype?: string
  group_avatar?: string
  group_name?: string
  sender_avatar: string
  sender_nickname: string
  remark: string
  /** seconds */
  expires_at: number
}

export interface ReminderMeta {
  /** the member may still be reminded today */
  can_popup?: boolean
  /** the assistant reminds without a limit */
  has_subscription?: boolean
  /** free reminders a day */
  quota: number
  used: number
}

export interface PendingReply {
  type: string
  items: PendingRedpacketItem[]
  meta?: ReminderMeta
}
