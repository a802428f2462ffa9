import { dropMask } from './loadingMask'

/** A form that the member has left while it was being sent. */
interface LeftForm {
  title: string
  /** the last message about it; undefined if there was none, or a dialog that nobody misses */
  reason?: string
  outcome?: 'failed' | 'told'
}

/** By the ids of their pages. */
const forms = new Map<number | undefined, LeftForm>()

/** The member goes on elsewhere, so no loading mask waits for the answer. */
export function leaveForm(pageId: number | undefined, title: string): void {
  forms.set(pageId, { title })
  dropMask()
}

/** Remembers what a page says while a form of it is being sent unseen. */
export function noteReason(pageId: number | undefined, reason: string, hasFailed: boolean): void {
  const form = forms.get(pageId)
  if (form)
    Object.assign(form, { reason, outcome: hasFailed ? 'failed' : undefined })
}

/** The title for a dialog, which names the form if the member has left it. */
export function titleWithForm(pageId: number | undefined, title?: string): string | undefined {
  const form = forms.get(pageId)
  if (!form)
    return title
  form.outcome = 'told'
  return `「${form.title}」${title ?? ''}`
}

/**
 * To be called when the answer to a left form has been dealt with. Gives the text that says what has failed, since the
 * member reads it wherever they are by now; empty if a dialog has told them, undefined if nothing has failed. Without
 * `hasFailed`, only the messages tell.
 */
export function failureNotice(pageId: number | undefined, hasFailed: boolean | undefined, isKept: boolean): string | undefined {
  const form = forms.get(pageId)
  forms.delete(pageId)
  if (!form || !(hasFailed ?? form.outcome))
    return
  const { title, reason, outcome } = form
  return outcome === 'told' ? '' : `「${title}」提交失败${isKept ? '，内容已保留，重新打开后可再次提交' : ''}${reason ? `：${reason}` : ''}`
}
