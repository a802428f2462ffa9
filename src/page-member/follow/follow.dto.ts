import type { GlobalFansRow } from './globalFans/globalFans.dto'

/** A member who is followed by the viewer, or who follows the viewer. */
export interface FollowRow extends Omit<GlobalFansRow, 'regtime' | 'row_etag'> {
  is_mutual: boolean
}

/** A page of "follow/following", "follow/fans", and the lists for follow labels. */
export interface FollowPage {
  list: FollowRow[]
  page: number
  pagesize: number
}

/** The length of each list. */
export interface FollowTotals {
  following_count: number
  fans_count: number
  global_fans_count: number
}
