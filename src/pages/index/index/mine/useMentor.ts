import { ref, shallowRef } from 'vue'
import { core } from '@/core'
import { CallFailed } from '@/core/callFailed'
import { isRecord, toInteger } from '@/core/values'
import { useBusy } from '@/utils/useBusy'

interface Mentor {
  uid: number
  nickname: string
  avatar: string
}

interface MentorReply {
  status?: unknown
  message?: string
  data?: Mentor
}

/** Who brought the member along: shown once known, chosen once for good. */
export function useMentor() {
  const mentorLoading = ref(false)
  const mentorModalVisible = ref(false)
  const mentorCode = ref('')
  /** A search or the binding is under way. */
  const { busy: mentorBusy, alone } = useBusy()
  const mentorFound = shallowRef<Mentor>()

  async function openMentorEntry() {
    if (mentorLoading.value)
      return
    mentorLoading.value = true
    try {
      const reply = await core.ask<Record<string, unknown>>('commission', {}, { quiet: true })
      if (!reply)
        return
      const uid = isRecord(reply.agenter) ? toInteger(reply.agenter.uid) : 0
      if (uid > 0)
        core.navito('member/index', { uid })
      else
        mentorModalVisible.value = true
    }
    catch (error) {
      if (error instanceof CallFailed && error.reason !== 'session')
        core.toast('网络异常，请稍后重试')
      throw error
    }
    finally {
      mentorLoading.value = false
    }
  }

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
    await alone(async () => {
      const reply = await core.get<MentorReply>('commission/findAgent', { uid: core.userinfo.uid, code })
      if (!mentorModalVisible.value || mentorCode.value !== code)
        return
      if (reply.status && reply.data)
        mentorFound.value = reply.data
      else
        core.toast(reply.message || '未找到该导师')
    })
  }

  async function bindMentor() {
    const fromuid = mentorFound.value?.uid
    if (!fromuid) {
      core.toast('请先查找导师')
      return
    }
    await alone(async () => {
      const reply = await core.post<MentorReply>('commission/updateAgent', { fromuid })
      if (!reply.status) {
        core.toast(reply.message || '绑定失败')
        return
      }
      core.toast('绑定成功')
      closeMentorModal()
    })
  }

  return { mentorLoading, mentorModalVisible, mentorCode, mentorBusy, mentorFound, openMentorEntry, closeMentorModal, findMentor, bindMentor }
}
