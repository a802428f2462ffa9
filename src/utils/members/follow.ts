import { core } from '@/core'
import { CallFailed } from '@/core/callFailed'
import type { ServerReply } from '@/core/reply.dto'
import { emit } from '@/platform/events'

declare module '@/platform/events' {
  interface AppEvents {
    /** The member has followed or unfollowed somebody. */
    'social-relation-change': void
  }
}

/** The follow relation between the member and another one. */
export interface FollowRelation {
  is_following?: boolean
  is_fan?: boolean
  is_mutual?: boolean
}

interface FollowButton {
  text: string
  route: 'follow/follow' | 'follow/unfollow'
}

export function followButton({ is_mutual, is_following, is_fan }: FollowRelation): FollowButton {
  if (is_mutual)
    return { text: '互相关注', route: 'follow/unfollow' }
  if (is_following)
    return { text: '已关注', route: 'follow/unfollow' }
  return { text: is_fan ? '回关' : '关注', route: 'follow/follow' }
}

/** `status` says who follows: 0 nobody, 1 the member, 2 the other one, 3 both. Undefined if it isn't a number. */
export function relationOf(status: unknown): Required<FollowRelation> | undefined {
  const code = Number.parseInt(String(status), 10)
  if (!Number.isNaN(code))
    return { is_following: code === 1 || code === 3, is_fan: code === 2 || code === 3, is_mutual: code === 3 }
}

/** Follows or unfollows somebody. Returns the new relation, or undefined after showing the error. */
export async function followOrUnfollow(uid: number, before: FollowRelation): Promise<FollowRelation | undefined> {
  const { route } = followButton(before)
  try {
    const reply = await core.post<ServerReply | null>(route, { fuid: uid }, { quiet: true })
    if (reply?.type !== 'success') {
      core.toast(String(reply?.message || '操作失败'))
      return
    }
    if (reply.message)
      core.toast(String(reply.message), undefined, 'success')
    emit('social-relation-change')
    const is_following = route === 'follow/follow'
    return relationOf(reply.follow_status) ?? { ...before, is_following, is_mutual: is_following && before.is_fan }
  }
  catch (error) {
    if (error instanceof CallFailed && error.reason !== 'session')
      core.toast('网络异常，请重试')
    throw error
  }
}
