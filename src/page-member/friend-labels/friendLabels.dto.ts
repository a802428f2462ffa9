/** A named group of friends, as its owner sees it. */
export interface FriendLabel {
  id: number
  name: string
  /** "direct_fans" for the one that the server keeps, which can't be deleted */
  system_key?: string
  member_count: number
  /** the first names in it */
  member_preview: string
}

/** The reply of "friendlabel/main". */
export interface FriendLabelsReply {
  title?: string
  labels: FriendLabel[]
}
