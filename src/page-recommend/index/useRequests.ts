import { core } from '@/core'
import { CallFailed } from '@/core/callFailed'
import { formatDateTime } from '@/utils/texts/dateText'
import { confirmRecommendTask, sendTaskConfirmChatToInitiator } from '@/utils/recommendTaskConfirm'
import { confirmFault, states, type Task } from '../task'

/** Lets the owner of a card confirm what others have done for it. `reload` shows how things stand after a refusal. */
export function useRequests(update: (task: Task) => void, reload: () => unknown) {
  let isConfirming = false

  async function confirm(task: Task) {
    const fault = isConfirming ? '正在确认，请稍候' : confirmFault(task)
    if (fault)
      return core.toast(fault)
    const isSure = await core.confirm('确定要确认此任务已完成吗？确认后将无法撤销。', '确认完成', { confirmText: '确认' })
    if (!isSure || isConfirming)
      return
    isConfirming = true
    try {
      if (!await confirmRecommendTask(task.id))
        return void reload()
      update({ ...task, status: states.confirmed, statusText: '已确认', complaintText: '已确认', finished: formatDateTime(Date.now() / 1000) })
      void sendTaskConfirmChatToInitiator(task.uid)
    }
    catch (error) {
      if (!(error instanceof CallFailed))
        throw error
      // It may have arrived all the same.
      void reload()
    }
    finally {
      isConfirming = false
    }
  }

  return { confirm }
}
