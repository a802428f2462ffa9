import { computed, ref, type Ref } from 'vue'
import { core } from '@/core'
import { CallFailed } from '@/core/callFailed'
import type { ServerReply } from '@/core/record'
import { emit } from '@/platform/events'
import { followButton, withFollowStatus } from './follow'
import type { MemberProfile } from './record'

declare module '@/platform/events' {
  interface AppEvents {
    /** The member has begun or ceased to follow somebody. */
    'social-relation-change': void
    /** Somebody has begun or ceased to follow the member. */
    SRfollow: { uid: number }
  }
}

export function useFollow(card: Ref<MemberProfile>) {
  const followBusy = ref(false)
  const button = computed(() => followButton(card.value.member))

  async function toggleFollow() {
    const { uid } = card.value.member
    if (followBusy.value || !uid)
      return
    followBusy.value = true
    try {
      const reply = await core.post<ServerReply | null>(button.value.route, { fuid: uid }, { quiet: true })
      if (reply?.type !== 'success') {
        core.toast(String(reply?.message || '操作失败'))
        return
      }
      card.value = { ...card.value, member: withFollowStatus(card.value.member, reply.follow_status) }
      if (reply.message)
        core.toast(String(reply.message), undefined, 'success')
      emit('social-relation-change')
    }
    catch (error) {
      if (error instanceof CallFailed && error.reason !== 'session')
        core.toast('网络异常，请重试')
      throw error
    }
    finally {
      followBusy.value = false
    }
  }

  return { button, followBusy, toggleFollow }
}
