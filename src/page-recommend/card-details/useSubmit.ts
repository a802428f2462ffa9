import { computed } from 'vue'
import { core } from '@/core'
import { holdMask } from '@/core/loading'
import type { ServerReply } from '@/core/reply.dto'
import { emit } from '@/platform/events'
import { onHide, onLoad } from '@/platform/pages'
import { useBusy } from '@/composables/useBusy'
import { useDelay } from '@/composables/useDelay'
import { isRefusal } from '../payload'
import type { TaskDetailState } from './useTaskDetail'

const PAUSE = 200

/** The last step: by the button, or once by itself on the page that follows the payment. */
export function useSubmit({ task, onArrival }: TaskDetailState) {
  const { busy, alone } = useBusy()
  const canSubmit = computed(() => !task.value.isSubmitted && task.value.id > 0 && task.value.isRewarded)

  const submit = () => alone(async () => {
    if (!canSubmit.value)
      return
    const { id } = task.value
    const release = holdMask('正在提交...')
    const reply = await core.get<ServerReply | null>('recommend/submitTask', { task_id: id }, { quiet: true }).finally(release)
    const message = String(reply?.message || '')
    if (isRefusal(reply))
      return core.toast(message || '提交失败')
    task.value.isSubmitted = true
    emit('RecommendTaskSubmitted', { id })
    const next = typeof reply?.redirect === 'string' && reply.redirect
    core.toast(message || '提交成功', next || 'recommend/index', 'success')
  })

  let isWaiting = false
  const pause = useDelay(submit, PAUSE)

  onLoad(({ auto_submit }) => isWaiting = Number(auto_submit) === 1)
  // The payment may be known only after a while: until then it goes on waiting.
  onArrival(() => {
    if (!isWaiting || !canSubmit.value || busy.value)
      return
    isWaiting = false
    pause.restart()
  })
  onHide(pause.cancel)

  return { submitting: busy, canSubmit, submit }
}
