import { core } from '@/core'
import { onBackPress } from '@/platform/pages'
import { useFinish } from './useFinish'

/** Asks whether the unsaved input may be discarded. */
export const confirmDiscard = () => core.confirm('写好的内容还没有保存', '放弃编辑？', { confirmText: '放弃', cancelText: '继续编辑' })

/**
 * Asks for confirmation when the member leaves a form with unsaved input. `draft` returns everything that would be
 * lost. Its value at the start, and at each call of `markSaved`, counts as saved. `isSending` tells whether an upload for
 * the form is still running.
 */
export function useUnsaved(draft: () => unknown, isSending = () => false) {
  const written = () => JSON.stringify(draft())
  let kept = written()
  let mayLeave = false
  const isChanged = () => written() !== kept
  const markSaved = (content = written()) => { kept = content }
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
    // Another listener of the page may still refuse.
    mayLeave = await core.back()
  }

  /** Shows that everything was saved and closes the page. */
  function finish(text: string, redirect?: string) {
    mayLeave = true
    close(text, redirect)
  }

  return { written, isChanged, markSaved, finish }
}
