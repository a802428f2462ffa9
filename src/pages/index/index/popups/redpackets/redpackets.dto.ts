/** A red packet that the member hasn't opened yet. */
export interface PendingRedpacketItem {
  /** id of the red packet */
  rid: number
  /** id of the message with the packet */
  mid: number
  /** id of the conversation */
  cid: number
  /** "group", or anything else for a private chat */
  scene: string
  /** type of the conversation */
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
  /** the daily limit for reminders isn't reached */
  can_popup?: boolean
  /** the member has subscribed to the assistant, which reminds without a limit */
  has_subscription?: boolean
  /** number of free reminders a day */
  quota: number
  used: number
}

export interface PendingReply {
  type: string
  items: PendingRedpacketItem[]
  meta?: ReminderMeta
}
