import { onScopeDispose } from 'vue'
import { core } from '@/core'
import { askBeforeRestart } from '@/platform/newBuild'
import { onBackPress, usePage } from '@/platform/pages'
import { useBusy } from './useBusy'
import { useFinish } from './useFinish'

/**
 * Asks before the member leaves what they have written. It is lost then, unless it is being sent. What is true may change
 * while the question is open.
 */
export async function confirmLeaving(isUnsaved: () => boolean, isSending: () => boolean): Promise<boolean> {
  if (!isUnsaved())
    return true
  if (!isSending())
    return core.confirm('写好的内容还没有保存', '放弃编辑？', { confirmText: '放弃', cancelText: '继续编辑' })
  const isConfirmed = await core.confirm('离开后会继续提交', '正在提交', { confirmText: '离开', cancelText: '留下' })
  return isConfirmed && (isSending() || confirmLeaving(isUnsaved, isSending))
}

/**
 * Asks for confirmation when the member leaves a form with unsaved input. `draft` returns everything that would be
 * lost. Its value at the start, and at each call of `markSaved`, counts as saved. `isUploading` tells whether an upload
 * for the form is still running. The form is sent within `runExclusive` (see `useBusy`), which must go on when the page is
 * closed.
 */
export function useUnsaved(draft: () => unknown, isUploading = () => false) {
  const written = () => JSON.stringify(draft())
  let kept = written()
  let sent = ''
  let mayLeave = false
  const isChanged = () => written() !== kept
  const markSaved = (content = written()) => { kept = content }
  const close = useFinish()
  const { isOnTop } = usePage()
  const { busy, runExclusive: runAlone } = useBusy()

  const isUnsaved = () => !mayLeave && (isChanged() || isUploading())
  /** What the member has written since isn't being sent. */
  const isSending = () => busy.value && written() === sent

  const runExclusive = <Result>(send: () => Promise<Result>) => runAlone(() => {
    sent = written()
    return send()
  })

  onScopeDispose(askBeforeRestart(() => isUnsaved() && '写好的内容会丢失'))

  onBackPress(() => {
    if (!isUnsaved())
      return false
    void leave()
    return true
  })

  async function leave() {
    // The answer may have closed the page during the question.
    if (!await confirmLeaving(isUnsaved, isSending) || !isOnTop())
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

  return { written, isChanged, markSaved, finish, busy, runExclusive }
}
