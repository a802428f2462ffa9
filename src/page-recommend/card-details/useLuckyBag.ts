/*
 * Keeps one flag, `opening`, that blocks a second tap while the red packet page is being opened.
 * `send` sets it and starts the timeout. A failure, the timeout or the return to this page clears
 * it, and hiding this page cancels the timeout.
 */
import { computed, ref } from 'vue'
import { useDelay } from '@/composables/useDelay'
import { core } from '@/core'
import { onHide, onShow, openPage } from '@/platform/pages'
import type { TaskDetailState } from './useTaskDetail'

/** ms */
const OPEN_TIMEOUT = 6000

/**
 * Sends the lucky bag: opens the red packet page, which leads to the cashier and then to this page again, where the task
 * is submitted automatically.
 */
export function useLuckyBag({ card, task, isFriend }: TaskDetailState) {
  const opening = ref(false)
  const timeout = useDelay(() => {
    opening.value = false
    core.toast('页面打开超时，请重试')
  }, OPEN_TIMEOUT)

  const isReachable = computed(() => isFriend.value || card.value.accept_private)
  const canSend = computed(() => isReachable.value && !task.value.isRewarded && !opening.value)

  // Tests the parts of `canSend` one by one, because a rewarded task and an unreachable member
  // have messages of their own. A tap during the opening is dropped silently.
  async function send() {
    if (opening.value)
      return
    if (task.value.isRewarded)
      return core.toast('您已发过红包')
    if (!isReachable.value)
      return core.toast('对方未开启接受私聊消息，暂无法发红包')
    const { uid } = card.value
    const fields = { task_id: task.value.id, task_type: task.value.type }
    // This address travels as a parameter of another one, so it is encoded; otherwise its own ?
    // and & would be read as part of the outer address.
    const success_to = core.encodeurl(core.page('recommend/card-details', { uid, ...fields, auto_submit: 1 }))
    opening.value = true
    timeout.restart()
    try {
      await openPage(core.page('redpacket/post', { cid: uid, type: 'normal', fp: 'recommend', ...fields, success_to }))
    }
    catch (error) {
      console.error('The red packet page could not be opened:', error)
      timeout.cancel()
      opening.value = false
      core.toast('页面打开失败，请重试')
    }
  }

  onHide(timeout.cancel)
  onShow(() => {
    timeout.cancel()
    opening.value = false
  })

  return { opening, canSend, send }
}
