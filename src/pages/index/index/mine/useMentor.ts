import { ref } from 'vue'
import { useMentorBinding } from '@/components/MentorSheet/useMentorBinding'
import { core } from '@/core'
import { isRecord, toInteger } from '@/core/values'

/** Who brought the member along: shown once known, chosen once for good. */
export function useMentor() {
  const mentorLoading = ref(false)
  const binding = useMentorBinding()

  async function openMentorEntry() {
    if (mentorLoading.value)
      return
    mentorLoading.value = true
    try {
      const reply = await core.ask<Record<string, unknown>>('commission', {}, { failureText: '网络异常，请稍后重试' })
      if (!reply)
        return
      const uid = isRecord(reply.agenter) ? toInteger(reply.agenter.uid) : 0
      if (uid > 0)
        core.navito('member/index', { uid })
      else
        binding.mentorModalVisible.value = true
    }
    finally {
      mentorLoading.value = false
    }
  }

  return { mentorLoading, openMentorEntry, ...binding }
}
