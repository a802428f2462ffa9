import type { ChatMessage, DialogType } from '@/shared/chat'

/** The content of the system line about an opened red packet. */
export interface GrabRecord {
  /** the red packet */
  rid: number
  /** 0 in a private chat */
  gid: number
  /** the sender's uid and name */
  su: number
  sn: string
  /** the receiver's */
  ru: number
  rn: string
  /** "netpoints" for a lucky bag */
  asset?: string
}

/** A snapshot of several messages that were forwarded as one. */
export interface ForwardBundle {
  title: string
  count: number
  /** the lines that the card shows */
  preview: { nickname: string, brief: string }[]
  /** oldest first */
  snapshot: ChatMessage[]
  src_type: DialogType
  src_chatid: number
  /** seconds */
  forwarded_at: number
  /** id of the record on the server */
  record?: number
}
