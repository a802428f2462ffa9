import { useBusy } from '@/composables/useBusy'
import { core } from '@/core'
import { CallFailed } from '@/core/callFailed'
import { taskStates } from '@/shared/recommendationTasks'
import { confirmRecommendTask, sendTaskConfirmChatToInitiator } from '@/utils/recommendTaskConfirm'
import { formatDateTime } from '@/utils/texts/dateText'
import { confirmError, type Task } from '../task'

/** Confirms tasks that others have submitted for the member's card. `reload` refreshes the list after a failure. */
export function useRequests(update: (task: Task) => void, reload: () => unknown) {
  const { busy, runExclusive } = useBusy()

  async function confirm(task: Task) {
    const reason = busy.value ? '正在确认，请稍候' : confirmError(task)
    if (reason)
      return core.toast(reason)
    const isConfirmed = await core.confirm('确定要确认此任务已完成吗？确认后将无法撤销。', '确认完成', { confirmText: '确认' })
    if (isConfirmed)
      await runExclusive(() => send(task))
  }

  async function send(task: Task) {
    try {
      if (!await confirmRecommendTask(task.id))
        return void reload()
      update({ ...task, status: taskStates.confirmed, statusText: '已确认', complaintText: '已确认', finished: formatDateTime(Date.now() / 1000) })
      void sendTaskConfirmChatToInitiator(task.uid)
    }
    catch (error) {
      if (!(error instanceof CallFailed))
        throw error
      // The request may have reached the server although no reply came.
      void reload()
    }
  }

  return { confirm }
}
