/*
 * Keeps the state of a dialog with two steps: `findMentor` looks up a code and fills
 * `mentorFound`, which `bindMentor` then needs. Both steps go through the same `runExclusive` and
 * so share one busy state. A refused step shows a toast and leaves the dialog open, while a
 * successful binding closes and clears it before `bound` is called.
 */
import { ref, shallowRef } from 'vue'
import { useBusy } from '@/composables/useBusy'
import { core } from '@/core'

export interface Mentor {
  uid: number
  nickname: string
  avatar: string
}

interface MentorReply {
  status?: boolean
  message?: string
  data?: Mentor
}

/** Finds the member who referred this one and binds them as the mentor, which can't be undone. Used with `MentorSheet`. */
export function useMentorBinding(bound?: (mentor: Mentor) => void) {
  const mentorModalVisible = ref(false)
  const mentorCode = ref('')
  /** A search or the binding is running. */
  const { busy: mentorBusy, runExclusive } = useBusy()
  const mentorFound = shallowRef<Mentor>()

  function closeMentorModal() {
    mentorModalVisible.value = false
    mentorFound.value = undefined
    mentorCode.value = ''
  }

  async function findMentor() {
    const code = mentorCode.value
    if (!code.trim()) {
      core.toast('请输入导师邀请码')
      return
    }
    await runExclusive(async () => {
      const reply = await core.get<MentorReply>('commission/findAgent', { uid: core.userinfo.uid, code })
      // The member may have closed the dialog or changed the code during the search; an answer to
      // the old code must not show up then.
      if (!mentorModalVisible.value || mentorCode.value !== code)
        return
      if (reply.status && reply.data)
        mentorFound.value = reply.data
      else
        core.toast(reply.message || '未找到该导师')
    })
  }

  async function bindMentor() {
    // Held in a constant because `closeMentorModal` empties `mentorFound` before `bound` receives
    // the mentor.
    const mentor = mentorFound.value
    if (!mentor?.uid) {
      core.toast('请先查找导师')
      return
    }
    await runExclusive(async () => {
      const reply = await core.post<MentorReply>('commission/updateAgent', { fromuid: mentor.uid })
      if (!reply.status) {
        core.toast(reply.message || '绑定失败')
        return
      }
      core.toast('绑定成功')
      closeMentorModal()
      bound?.(mentor)
    })
  }

  return { mentorModalVisible, mentorCode, mentorBusy, mentorFound, closeMentorModal, findMentor, bindMentor }
}
