import type { GlobalFansRow } from './globalFans/globalFans.dto'

/** Somebody whom the member follows, or who follows them. */
export interface FollowRow extends Omit<GlobalFansRow, 'regtime' | 'row_etag'> {
  is_mutual: boolean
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
