/** One group of the member's own list. */
export interface MemberGroup {
  id: number
  pic: string
  name: string
  description: string
  /** how many ask to join */
  applys: number
}

export interface MemberGroups {
  title: string
  groups: MemberGroup[]
}
