import { useMentorBinding } from '@/components/sheets/MentorSheet/useMentorBinding'
import { useBusy } from '@/composables/useBusy'
import { core } from '@/core'

/** The entry for the member's mentor: opens their profile, or the form for binding one. */
export function useMentor() {
  const { busy: mentorLoading, runExclusive } = useBusy()
  const binding = useMentorBinding()

  const openMentorEntry = () => runExclusive(async () => {
    const reply = await core.ask<{ agenter?: { uid: number } }>('commission', {}, { failureText: '网络异常，请稍后重试' })
    if (!reply)
      return
    const uid = reply.agenter?.uid
    if (uid)
      core.navito('member/index', { uid })
    else
      binding.mentorModalVisible.value = true
  })

  return { mentorLoading, openMentorEntry, ...binding }
}
