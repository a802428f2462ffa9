import type { LetterGroup } from '@/shared/contactsCompact'

export interface CardFriend {
  fuid: number
  letter?: string
  /** the name shown */
  remark: string
  nickname: string
  avatar: string
  /** the friend has uploaded a WeChat code */
  has_wechat: boolean
}

/** The reply of "friend/card". */
export interface FriendCardReply {
  title: string
  friends: LetterGroup<CardFriend>[]
  labels: { id: number, name: string, member_count: number }[]
  /** the labels that each friend carries, by uid */
  friend_labels_map: Record<number, number[]>
}

/** The member's own operator, as "operator.bound" tells it. */
export interface BoundOperator {
  uid: number
  nickname: string
  avatar: string
}
