/*
 * Sends the selected messages to the chosen conversations and shows the progress both in the store
 * and on a mask. Selection, status and remaining targets live in the multi-forward store, which
 * the run updates as it goes. After a full success the page closes with a delay; otherwise the
 * failed targets stay chosen for another try.
 */
import { useDelay } from '@/composables/useDelay'
import { useProgressMask } from '@/composables/useProgressMask'
import { core } from '@/core'
import { onBackPress, usePage } from '@/platform/pages'
import { useMultiForwardStore } from '@/store/multiForward'
import { multiForwardChat } from '../forwarding/forwardRunners'
import { announcePost } from '../index/conversation/previews'
import type { Target } from './useTargets'

/** milliseconds for which the success message is shown before the page closes */
const CLOSING_DELAY = 600

/** Forwards the messages that were selected in a chat to all selected conversations. */
export function useForwarding() {
  const forward = useMultiForwardStore()
  const { isOnTop } = usePage()
  const withProgressMask = useProgressMask()

  const close = useDelay(() => {
    forward.reset()
    // The user may have moved on during the delay; going back then would close another page.
    if (isOnTop())
      core.back()
  }, CLOSING_DELAY)

  const choose = ({ cid, type, title, avatar }: Target) => forward.toggleTarget({ cid, type, name: title, avatar })

  async function confirmForward() {
    if (!forward.canSend)
      return
    const { selectedMids: mids, targets, comment } = forward
    const mode = forward.mode || 'each'
    // Set before the first await, as the back handler below reads this status during the run.
    forward.status = 'sending'
    forward.progress = { done: 0, total: targets.length }
    try {
      const { ok, fail } = await withProgressMask(`发送中 0/${targets.length}`, tell => multiForwardChat({
        mids,
        targets,
        mode,
        comment,
        onProgress(done, total) {
          forward.progress = { done, total }
          tell(`发送中 ${done}/${total}`)
        },
      }))
      // Successful targets are announced even when others failed, so their previews don't depend
      // on the whole run.
      ok.forEach(({ target }) => announcePost({ ...target, title: target.name }, mode === 'merge' ? '[聊天记录]' : '[已转发]'))
      forward.status = fail.length ? 'failed' : 'success'
      // Only the failed targets stay selected, so that a retry sends nothing twice.
      forward.targets = fail.map(({ target }) => target)
      // With three targets of which one fails, the status is "failed", one target stays selected
      // and the toast tells 2 and 1. When all fail, the first failure's message is shown instead.
      if (!fail.length) {
        core.toast(`已转发 ${ok.length} 个会话`, undefined, 'success')
        close.restart()
      }
      else if (ok.length) {
        core.toast(`成功 ${ok.length} 个，失败 ${fail.length} 个`)
      }
      else {
        core.toast(fail[0]!.message, undefined, 'error')
      }
    }
    catch {
      forward.status = 'failed'
      core.toast('发送失败，请重试', undefined, 'error')
    }
  }

  onBackPress(() => forward.status === 'sending')

  return { forward, choose, confirmForward }
}
