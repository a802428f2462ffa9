import { onScopeDispose, watch } from 'vue'
import { buildMuteText, isWithinSchedule } from '@/core/groups/muteSchedule'
import { onHide, onShow } from '@/platform/pages'
import type { Conversation } from '../conversation/useConversation'
import { refreshGroup } from './refreshGroup'

const pause = 60_000

/** Closes the input when the group's silent hours begin, and opens it when they end. */
export function useMuteSchedule({ chat }: Conversation) {
  let timer: ReturnType<typeof setInterval> | undefined

  function evaluateMuteSchedule() {
    const { mute_schedule: hours, ismanager, canpost, cantpostText } = chat.data
    if (hours?.enabled !== 1 || ismanager)
      return
    const text = buildMuteText(hours.start, hours.end)
    const isOpen = canpost !== false
    if (isOpen && isWithinSchedule(hours.start, hours.end))
      Object.assign(chat.data, { canpost: false, cantpostText: text })
    // A mute for another reason isn't over with the hours.
    else if (!isOpen && cantpostText === text && !isWithinSchedule(hours.start, hours.end))
      void refreshGroup(chat)
  }

  function stop() {
    clearInterval(timer)
  }

  onShow(() => {
    stop()
    evaluateMuteSchedule()
    timer = setInterval(evaluateMuteSchedule, pause)
  })
  onHide(stop)
  onScopeDispose(stop)
  watch(() => chat.data, evaluateMuteSchedule)
}
