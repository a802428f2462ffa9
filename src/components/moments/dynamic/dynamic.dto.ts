import type { DiscoveryNavItem } from '@/components/layout/discovery/discovery.dto'
import type { Moment } from '@/components/moments/moment/moment.dto'

/** One page of the rows of a view. */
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
    /** offers to filter the feed by city */
    location: boolean
  }
  albums: MomentList<Moment>
  groups: MomentList<GroupRow>
}

export interface MomentTabNav {
  /** id of the view that the tab selects */
  id: string
  title: string
  /** if set, the tab opens this address instead of selecting a view */
  url: string
}

/** The reply of "moment". */
export interface MomentTabData {
  navs: MomentTabNav[]
  data: MomentLists & { discovery: DiscoveryNavItem[] }
}
