import { onScopeDispose, watch } from 'vue'
import { core } from '@/core'
import { failureNotice, leaveForm } from '@/core/leftForms'
import { useEvent } from '@/platform/events'
import { askBeforeRestart } from '@/platform/newBuild'
import { endErrands, onBackPress, onClose, usePage } from '@/platform/pages'
import { useBusy } from './useBusy'
import { useFinish } from './useFinish'

/**
 * Asks before the member leaves what they have written. It is lost then, unless it is being sent; `isKept` tells whether it
 * is still there if that fails. What is true may change while the question is open.
 */
export async function confirmLeaving(isUnsaved: () => boolean, isSending: () => boolean, isKept: boolean): Promise<boolean> {
  if (!isUnsaved())
    return true
  if (!isSending())
    return core.confirm('写好的内容还没有保存', '放弃编辑？', { confirmText: '放弃', cancelText: '继续编辑' })
  const consequence = isKept ? '离开后会继续提交' : '离开后会继续提交，但如果提交失败，写好的内容会丢失'
  const isConfirmed = await core.confirm(consequence, '正在提交', { confirmText: '离开', cancelText: '留下' })
  return isConfirmed && (isSending() || confirmLeaving(isUnsaved, isSending, isKept))
}

interface UnsavedOptions {
  /** false for secrets such as a password, and for what is soon outdated: the page doesn't return with them */
  isKept?: boolean
  /** whether the page sends a part of its input by itself, which `draft` leaves out meanwhile */
  isSaving?: () => boolean
}

/**
 * Asks for confirmation when the member leaves a form with unsaved input. `draft` returns everything that would be
 * lost. Its value at the start, and at each call of `markSaved`, counts as saved. `isUploading` tells whether an upload
 * for the form is still running. The form is sent within `runExclusive` (see `useBusy`), which must go on when the page is
 * closed: it then goes on unseen, and if sending fails, it is shown again when the member opens the same form.
 */
export function useUnsaved(draft: () => unknown, isUploading = () => false, { isKept = true, isSaving = () => false }: UnsavedOptions = {}) {
  const written = () => JSON.stringify(draft())
  let kept = written()
  let sent = ''
  let isFinished = false
  let mayLeave = false
  const isChanged = () => written() !== kept
  const markSaved = (content = written()) => { kept = content }
  const close = useFinish()
  const { page, isOnTop } = usePage()
  /** who sends the form; at the start, the page may open before its member is known */
  let owner = core.userinfo.uid
  const { busy, runExclusive: runAlone } = useBusy()

  const isUnsaved = () => !isFinished && (isChanged() || isUploading())
  /** What the member has written since isn't being sent. */
  const isSending = () => busy.value && written() === sent && !isUploading()

  const runExclusive = <Result>(send: () => Promise<Result>) => runAlone(() => {
    sent = written()
    owner = core.userinfo.uid
    return send()
  })

  onScopeDispose(askBeforeRestart(() => isUnsaved() && '写好的内容会丢失'))

  onBackPress(() => {
    if (mayLeave || !isUnsaved())
      return false
    void leave()
    return true
  })

  async function leave() {
    // The answer may have closed the page during the question.
    if (!await confirmLeaving(isUnsaved, isSending, isKept) || !isOnTop())
      return
    mayLeave = true
    await core.back()
    // Another listener of the page may have refused, and a page that was left may return.
    mayLeave = false
  }

  const isOwn = () => core.userinfo.uid === owner
  const isAtWork = () => busy.value || isSaving()

  onClose(() => {
    if (!isSending() && (!isSaving() || isUnsaved()))
      return
    leaveForm(page.id, page.title)
    // After the answer, the page has its own say first.
    watch(isAtWork, () => setTimeout(endErrand), { once: true })
    return {
      isOpen: () => isAtWork() || (isKept && isUnsaved() && (isOwn() || !core.userinfo.uid)),
      mayReturn: () => !isAtWork() && isOwn(),
    }
  })
  useEvent('userLogin', endErrands)

  function endErrand() {
    const notice = failureNotice(page.id, isUnsaved() && isOwn(), isKept)
    if (notice)
      core.toast(notice, undefined, 'error')
    endErrands()
  }

  /** Shows that everything was saved and closes the page. */
  function finish(text: string, redirect?: string) {
    isFinished = true
    close(text, redirect)
  }

  return { written, isChanged, markSaved, finish, busy, runExclusive }
}
