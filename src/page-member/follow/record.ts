/** Somebody whom the member follows, or who follows them. */
export interface FollowRow {
  uid: number
  /** the number that members show each other */
  userid: string
  nickname: string
  avatar: string
  is_mutual: boolean
  fans_count: number
  is_friend: boolean
  /** by the member */
  is_following: boolean
  /** the member's own name for them */
  remark: string
  /** 0 and an empty name for none */
  label_id: number
  label_name: string
  last_online_at: number
}

/** A page of "follow/following" and "follow/fans", and of the lists in which labels are given. */
export interface FollowPage {
  list: FollowRow[]
  page: number
  pagesize: number
}

/** How many there are of each. */
export interface FollowTotals {
  following_count: number
  fans_count: number
  global_fans_count: number
}
