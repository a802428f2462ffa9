import type { FollowRow } from '../follow/follow.dto'

/** A name that a member gives to some of those whom they follow; each of them carries one at most. */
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

/** Everybody in a list, for choosing all of them. */
export interface FolloweeUids {
  uids: number[]
  /** there are more than can be chosen at once */
  capped: boolean
  items?: FollowRow[]
}
