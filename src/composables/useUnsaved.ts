import { core } from '@/core'
import { onBackPress } from '@/platform/pages'
import { useFinish } from './useFinish'

/** True when what was written may be thrown away. */
export const confirmDiscard = () => core.confirm('写好的内容还没有保存', '放弃编辑？', { confirmText: '放弃', cancelText: '继续编辑' })

/**
 * Whoever goes back from a form in which they have written is asked first. `draft` gives all that would be lost; what it
 * gives at the start, and each time that `keep` is called, is not the member's doing or has been saved. `isSending` says
 * that something else is on its way into the form.
 */
export function useUnsaved(draft: () => unknown, isSending = () => false) {
  const written = () => JSON.stringify(draft())
  let kept = written()
  let mayLeave = false
  const isChanged = () => written() !== kept
  const keep = (words = written()) => { kept = words }
  const close = useFinish()

  onBackPress(() => {
    if (mayLeave || (!isChanged() && !isSending()))
      return false
    void leave()
    return true
  })

  async function leave() {
    if (!await confirmDiscard())
      return
    mayLeave = true
    // The page may have another reason to stay.
    mayLeave = await core.back()
  }

  /** All is saved: tells so and closes the page. */
  function finish(text: string, redirect?: string) {
    mayLeave = true
    close(text, redirect)
  }

  return { written, isChanged, keep, finish }
}
