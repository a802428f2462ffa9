import { followButton, type FollowRelation } from '@/utils/members/follow'
import type { FollowRow } from './follow.dto'

/** 0 the fans with the widest reach, 1 whom the member follows, 2 who follows them */
export type FollowTab = 0 | 1 | 2

interface RowButton {
  text: string
  look?: 'quiet' | 'warning'
  /** what the button starts from */
  relation: FollowRelation
}

type Shown = Pick<FollowRow, 'is_following'> & Partial<Pick<FollowRow, 'is_mutual'>>

/** What the button of a row says depends on the list in which it stands. */
export function rowButton(tab: FollowTab, { is_following, is_mutual }: Shown): RowButton {
  if (tab === 1)
    return { text: '取消关注', look: 'warning', relation: { is_following: true } }
  const relation = tab === 2 ? { is_fan: true, is_mutual, is_following: is_mutual } : { is_following }
  const { text, route } = followButton(relation)
  return { text, look: route === 'follow/unfollow' ? 'quiet' : undefined, relation }
}

/** How many tabs a finger has moved on: a swipe is long, and much wider than high. */
export function swipedTabs(across: number, down: number): -1 | 0 | 1 {
  if (Math.abs(across) <= 60 || Math.abs(across) <= 1.5 * Math.abs(down))
    return 0
  return across < 0 ? 1 : -1
}
