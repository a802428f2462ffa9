/** Somebody who asks to be a friend, or has become one. */
export interface NewFriend {
  uid: number
  avatar: string
  nickname: string
  note: string
  /** 1 added, 0 refused, anything else still open */
  fstatus?: number
}

/** The reply of "friend/news". */
export interface FriendNews {
  title: string
  newfriends: NewFriend[]
  /** the member's public number: what it is called, and the number */
  showuid: { title: string, id: string }
  /** how many requests have been seen only now */
  revote: number
}
