/** A member who has sent a friend request, or has become a friend. */
interface NewFriend {
  uid: number
  avatar: string
  nickname: string
  note: string
  /** 1 added, 0 rejected, anything else pending */
  fstatus?: number
}

/** The reply of "friend/news". */
export interface FriendNews {
  title: string
  newfriends: NewFriend[]
  /** the member's public number, with its name in this installation */
  showuid: { title: string, id: string }
  /** number of requests that weren't marked as seen before */
  revote: number
}
