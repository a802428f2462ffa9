import type { ChatMessage, DialogType } from '@/shared/chat'

/** Who opened whose red packet, as a system line carries it. */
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

/** Messages that were passed on as one, as they were then. */
export interface ForwardBundle {
  title: string
  count: number
  /** lines for the card, which shows no more of it */
  preview: { nickname: string, brief: string }[]
  /** oldest first */
  snapshot: ChatMessage[]
  src_type: DialogType
  src_chatid: number
  /** seconds */
  forwarded_at: number
  /** under which the server keeps the messages */
  record?: number
}
