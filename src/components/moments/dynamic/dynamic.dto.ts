import type { DiscoveryNavItem } from '@/components/mall/discovery/discovery.dto'
import type { Moment } from '@/components/moments/moment/moment.dto'

/** What one view of the tab lists, page by page. */
export interface MomentList<Row> {
  /** the last page loaded */
  page: number
  loadmore: boolean
  list: Row[]
}

export interface GroupRow {
  id: number
  pic: string
  name: string
  description: string
}

export interface MomentLists {
  square: MomentList<Moment> & {
    tags: string[]
    /** offers the feed with its choice of cities */
    location: boolean
  }
  albums: MomentList<Moment>
  groups: MomentList<GroupRow>
}

export interface MomentTabNav {
  /** the view that it selects */
  id: string
  title: string
  /** opens this instead of selecting a view */
  url: string
}

/** The reply of "moment". */
export interface MomentTabData {
  navs: MomentTabNav[]
  data: MomentLists & { discovery: DiscoveryNavItem[] }
}
