import type { FriendLabel } from '../friend-labels/friendLabels.dto'

/** The reply of "friendlabel/forfriend". */
export interface LabelsOfFriend {
  title?: string
  /** the friend's name; may be empty */
  friend_display: string
  labels: FriendLabel[]
  selected_label_ids: number[]
}
