import { followButton, type FollowRelation } from '@/utils/members/follow'
import type { FollowRow } from './follow.dto'

/** 0 fans with the widest reach, 1 following, 2 fans */
export type FollowTab = 0 | 1 | 2

interface RowButton {
  text: string
  look?: 'quiet' | 'warning'
  /** the relation that a tap changes */
  relation: FollowRelation
}

type Shown = Pick<FollowRow, 'is_following'> & Partial<Pick<FollowRow, 'is_mutual'>>

/** The follow button of a row, which depends on the list. */
export function rowButton(tab: FollowTab, { is_following, is_mutual }: Shown): RowButton {
  if (tab === 1)
    return { text: '取消关注', look: 'warning', relation: { is_following: true } }
  const relation = tab === 2 ? { is_fan: true, is_mutual, is_following: is_mutual } : { is_following }
  const { text, route } = followButton(relation)
  return { text, look: route === 'follow/unfollow' ? 'quiet' : undefined, relation }
}

/** The number of tabs that a touch moves on: a swipe is over 60 px long and clearly horizontal. */
export function swipedTabs(across: number, down: number): -1 | 0 | 1 {
  if (Math.abs(across) <= 60 || Math.abs(across) <= 1.5 * Math.abs(down))
    return 0
  return across < 0 ? 1 : -1
}
