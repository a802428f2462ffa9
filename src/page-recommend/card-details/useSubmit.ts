/*
 * Submits the shared `task` and marks it as submitted there, so `canSubmit` turns false at once.
 * The automatic way waits for a load that makes the task submittable, starts a short delay and
 * then calls the same `submit` as the button.
 */
import { computed } from 'vue'
import { useBusy } from '@/composables/useBusy'
import { useDelay } from '@/composables/useDelay'
import { core } from '@/core'
import { holdMask } from '@/core/loadingMask'
import type { ServerReply } from '@/core/reply.dto'
import { emit } from '@/platform/events'
import { onHide, onLoad } from '@/platform/pages'
import { isRefusal } from '../planReply'
import type { TaskDetailState } from './useTaskDetail'

/** ms before the automatic submission */
const SUBMIT_DELAY = 200

/** Submits the task: by the button, or automatically on the page that opens after the payment. */
export function useSubmit({ task, onLoaded }: TaskDetailState) {
  const { busy, runExclusive } = useBusy()
  const canSubmit = computed(() => !task.value.isSubmitted && task.value.id > 0 && task.value.isRewarded)

  const submit = () => runExclusive(async () => {
    // Checked here too, because the delayed call runs later than the check that started it, and
    // the task may have changed meanwhile.
    if (!canSubmit.value)
      return
    const { id } = task.value
    const release = holdMask('正在提交...')
    const reply = await core.get<ServerReply | null>('recommend/submitTask', { task_id: id }, { quiet: true }).finally(release)
    const message = String(reply?.message || '')
    // A refusal leaves `isSubmitted` false, so the member can try again.
    if (isRefusal(reply))
      return core.toast(message || '提交失败')
    task.value.isSubmitted = true
    emit('RecommendTaskSubmitted', { id })
    const next = typeof reply?.redirect === 'string' && reply.redirect
    core.toast(message || '提交成功', next || 'recommend/index', 'success')
  })

  let isWaiting = false
  const delayedSubmit = useDelay(submit, SUBMIT_DELAY)

  onLoad(({ auto_submit }) => isWaiting = Number(auto_submit) === 1)
  // The server may confirm the payment late, so check after each load.
  onLoaded(() => {
    if (!isWaiting || !canSubmit.value || busy.value)
      return
    // Cleared before the delay starts, so that further loads don't start it again.
    isWaiting = false
    delayedSubmit.restart()
  })
  onHide(delayedSubmit.cancel)

  return { submitting: busy, canSubmit, submit }
}
