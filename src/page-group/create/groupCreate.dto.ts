/** The reply of "group/save" for a new group of friends. */
export interface GroupCreateData {
  title: string
  /** empty when creating a group is free */
  pricetext: string
  /** a link, empty for none */
  agreement: string
  /** the member's position is needed */
  getpos: boolean
}
