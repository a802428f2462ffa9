import type { PendingRecording } from '@/core/pendingConversations'
import type { ChatMessage } from '@/shared/chat'

/** A new message in a conversation. */
export interface DialogEvent {
  type: 'dialog'
  /** "normal", "group", "wallet_notice" or "task_notice" */
  dialogtype: string
  dialogid: number
  mid: number
  raw?: ChatMessage
  /** preview text */
  spct?: string
  title?: string
  /** the sender's picture */
  avatar?: string
  /** the group's picture */
  cover?: string
  nickname?: string
  url?: string
  touid?: number
  is_s?: number
  is_operator?: number
  /** the member has just joined this group */
  joinGroup?: boolean
  /** "makeFriend" when an accepted friend request brought the message */
  fromPage?: string
  fromUid?: number
  /** seconds */
  addtime?: number
  dateline?: number
  /** the result of recording the pending conversation; not enumerable */
  __pendingConversationRecord?: PendingRecording
}

export interface MessageUpdate {
  type: 'updatemessage'
  dialogtype: string
  dialogid: number
  mid: number
  raw?: ChatMessage
}

export interface FriendRequestEvent {
  type: 'makefriend'
  uid: number
  nickname: string
}

export interface FriendsChangedEvent {
  type: 'friend.contacts.changed'
  reason?: string
  revision?: number | string
  peer?: number
}

export interface CallInvitation {
  type: 'trtcinvite'
  mode: string
  /** the caller */
  uid: number
  roomid?: number
  nickname?: string
  avatar?: string
  frompage?: string
  mid?: number
}

/** A signal from the other member of a call. */
export interface CallSignal {
  type: 'trtc'
  roomid: number
  uid: number
  /** "dismiss" before the call was answered, "leave" after; "connect" comes from the other phone, not from the server */
  mode: 'join' | 'leave' | 'dismiss' | 'refuse' | 'busy' | 'connect'
  avatar?: string
  nickname?: string
  /** JSON of a message between the phones, such as a session description */
  message?: string
}

/** An event that concerns one conversation. */
interface ConversationEvent {
  dialogtype: string
}

/** A message was taken back. */
export interface RecallEvent extends ConversationEvent {
  dialogid: number
  mid: number
  /** the line in its place */
  spct: string
}

/** The other side has read up to a message. */
export interface ReadEvent extends ConversationEvent {
  chatid: number
  mid: number
}

export interface TypingEvent extends ConversationEvent {
  chatid: number
  title: string
}

export interface GroupNoticeEvent {
  groupId: number
  noticeText: string
}

export interface PaymentEvent {
  /** the order */
  tid: string
  redirect?: string
}

/** The server opens a page. */
export interface PageCommand {
  page: string
  data?: Record<string, unknown>
  mode?: number
}

/** The server tells the member something. */
export interface MessageCommand {
  message: string
  redirect?: string
  mode?: string
}
