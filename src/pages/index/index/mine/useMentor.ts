import { ref } from 'vue'
import { useMentorBinding } from '@/components/sheets/MentorSheet/useMentorBinding'
import { core } from '@/core'

/** The entry for the member's mentor: opens their profile, or the form for binding one. */
export function useMentor() {
  const mentorLoading = ref(false)
  const binding = useMentorBinding()

  async function openMentorEntry() {
    if (mentorLoading.value)
      return
    mentorLoading.value = true
    try {
      const reply = await core.ask<{ agenter?: { uid: number } }>('commission', {}, { failureText: '网络异常，请稍后重试' })
      if (!reply)
        return
      const uid = reply.agenter?.uid
      if (uid)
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
