import type { FollowRow } from '../follow/follow.dto'

/** A label for followed members. Each of them has one label at most. */
export interface FollowLabel {
  id: number
  name: string
}

export interface CountedLabel extends FollowLabel {
  member_count: number
}

/** The reply of "followlabel/main". */
export interface FollowLabelsReply {
  title?: string
  labels: CountedLabel[]
}

/** The uids of a whole list, to select all of them. */
export interface FolloweeUids {
  uids: number[]
  /** The list is longer than the number that can be selected at once. */
  capped: boolean
  items?: FollowRow[]
}
