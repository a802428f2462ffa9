/** A group in the member's own list. */
interface MemberGroup {
  id: number
  pic: string
  name: string
  description: string
  /** number of requests to join */
  applys: number
}

export interface MemberGroups {
  title: string
  groups: MemberGroup[]
}
