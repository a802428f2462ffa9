/** What "group/save" says about a group that is made of friends. */
export interface GroupCreateData {
  title: string
  /** empty when it costs nothing */
  pricetext: string
  /** a link, empty for none */
  agreement: string
  /** the group wants to know where it is */
  getpos: boolean
}
