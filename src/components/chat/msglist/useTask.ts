/*
 * Gives a task notice card its two actions: opening the task and confirming that it is done. Both
 * read the card's data at the moment of the click and refuse a task id that isn't positive. A
 * confirmation goes through the status checks, the dialog and the request, then updates the
 * message and informs the task's initiator by chat.
 */
import { computed } from 'vue'
import { useBusy } from '@/composables/useBusy'
import { core } from '@/core'
import { type MessageCard, answeredCard, cardOf } from '@/core/messageCards'
import type { TaskNotice } from '@/core/messageCards.dto'
import { emit } from '@/platform/events'
import type { ChatMessage } from '@/shared/chat'
import { isDisputed, taskStates } from '@/shared/recommendationTasks'
import { confirmRecommendTask, sendTaskConfirmChatToInitiator } from '@/utils/recommendTaskConfirm'
import { useMessageRow } from './row'

export type NoticeMessageCard = MessageCard & { value: TaskNotice }

export function useTask(message: () => ChatMessage) {
  const { facts } = useMessageRow()
  const card = computed(() => cardOf(message()) as NoticeMessageCard)
  const { busy, runExclusive } = useBusy()

  function viewTask() {
    const { task_id, task_type } = card.value.value
    if (task_id <= 0)
      core.toast('任务ID有误')
    else if (facts.dialogtype === 'task_notice')
      core.navito('recommend/card-details', { task_id, task_type })
    else
      core.navito('recommend/index', { tab: 'initiate', task_id })
  }

  async function confirmTask() {
    const original = message()
    const { task_id, task_status, requester_uid } = card.value.value
    if (busy.value)
      return core.toast('正在确认，请稍候')
    if (task_id <= 0)
      return core.toast('任务ID有误')
    if (task_status === taskStates.confirmed)
      return core.toast('已确认，无需重复操作')
    if (isDisputed(task_status))
      return core.toast('当前状态不允许确认')
    // The order matters: `||` sends the request only after the member has agreed, and a falsy
    // result of either step leaves the card unchanged.
    if (!await core.confirm('确定要确认此任务已完成吗？', '确认完成') || !await runExclusive(() => confirmRecommendTask(task_id)))
      return
    // Changes the message object itself, so whoever holds the same object sees the confirmed state
    // without an event from the row.
    Object.assign(original, answeredCard(original, { task_status: taskStates.confirmed, task_status_text: '已确认', progress_tag: '已确认' }))
    // The event is sent even if the chat message fails, because the task is confirmed by then; the
    // error still reaches the caller.
    await sendTaskConfirmChatToInitiator(requester_uid).finally(() => emit('SRredialog', { type: 'redialog' }))
  }

  return { card, busy, viewTask, confirmTask }
}
