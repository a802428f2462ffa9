import type { LetterGroup } from '@/shared/contactsCompact'

export interface CardFriend {
  fuid: number
  letter?: string
  /** the displayed name */
  remark: string
  nickname: string
  avatar: string
  /** the friend has uploaded a WeChat QR code */
  has_wechat: boolean
}

/** The reply of "friend/card". */
export interface FriendCardReply {
  title: string
  friends: LetterGroup<CardFriend>[]
  labels: { id: number, name: string, member_count: number }[]
  /** label ids of each friend, by uid */
  friend_labels_map: Record<number, number[]>
}

/** The member's operator, from "operator.bound". */
export interface BoundOperator {
  uid: number
  nickname: string
  avatar: string
}
