/*
 * Compares the group's mute schedule with the clock, at once and then every minute while the page
 * is shown, and again when the conversation's data is replaced. Entering the scheduled hours
 * closes the input locally; leaving them asks the server for the current state through
 * refreshGroup instead of simply reopening it.
 */
import { useIntervalFn } from '@vueuse/core'
import { watch } from 'vue'
import { onHide, onShow } from '@/platform/pages'
import { buildMuteText, isWithinSchedule } from '@/shared/groups/muteSchedule'
import type { Conversation } from '../conversation/useConversation'
import { refreshGroup } from './refreshGroup'

/** milliseconds */
const CHECK_INTERVAL = 60_000

/** Disables the input while the group's mute schedule is active. */
export function useMuteSchedule({ chat }: Conversation) {
  function evaluateMuteSchedule() {
    const { mute_schedule: hours, ismanager, canpost, cantpostText } = chat.data
    if (hours?.enabled !== 1 || ismanager)
      return
    // The text doubles as a mark: a closed input that carries exactly this text was closed by the
    // schedule.
    const text = buildMuteText(hours.start, hours.end)
    // A missing canpost counts as open.
    const isOpen = canpost !== false
    if (isOpen && isWithinSchedule(hours.start, hours.end))
      Object.assign(chat.data, { canpost: false, cantpostText: text })
    // The member may also be muted for another reason.
    else if (!isOpen && cantpostText === text && !isWithinSchedule(hours.start, hours.end))
      void refreshGroup(chat)
  }

  // The immediate callback makes each resume evaluate first, so a returning user doesn't wait a
  // minute.
  const { resume, pause } = useIntervalFn(evaluateMuteSchedule, CHECK_INTERVAL, { immediate: false, immediateCallback: true })
  onShow(resume)
  onHide(pause)
  watch(() => chat.data, evaluateMuteSchedule)
}
