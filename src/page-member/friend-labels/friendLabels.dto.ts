/** A named group of friends, as its owner sees it. */
export interface FriendLabel {
  id: number
  name: string
  /** "direct_fans" for the label that the server manages, which can't be deleted */
  system_key?: string
  member_count: number
  /** the names of its first members */
  member_preview: string
}

/** The reply of "friendlabel/main". */
export interface FriendLabelsReply {
  title?: string
  labels: FriendLabel[]
}
