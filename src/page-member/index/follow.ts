/*
 * Turns follow flags into the button's text and route, and a status code back into flags. Both
 * work on plain values: the member passed in is never modified.
 */
import type { MemberPerson } from './record'

interface FollowButton {
  text: string
  route: 'follow/follow' | 'follow/unfollow'
}

export function followButton({ is_mutual, is_following, is_fan }: MemberPerson): FollowButton {
  // Tested first, because status 3 sets `is_following` as well and would otherwise show 已关注.
  if (is_mutual)
    return { text: '互相关注', route: 'follow/unfollow' }
  if (is_following)
    return { text: '已关注', route: 'follow/unfollow' }
  return { text: is_fan ? '回关' : '关注', route: 'follow/follow' }
}

/** `status`: 0 nobody follows, 1 the viewer, 2 the member, 3 both; anything else changes nothing. */
export function withFollowStatus(member: MemberPerson, status: unknown): MemberPerson {
  const code = Number.parseInt(String(status), 10)
  if (Number.isNaN(code))
    return member
  const is_following = code === 1 || code === 3
  // Is 1, 0 or -1; with 0 the spread below adds nothing and `fans_count` stays as it was.
  const change = Number(is_following) - Number(Boolean(member.is_following))
  return {
    ...member,
    is_following,
    is_fan: code === 2 || code === 3,
    is_mutual: code === 3,
    ...change && { fans_count: Math.max(0, (Number(member.fans_count) || 0) + change) },
  }
}
