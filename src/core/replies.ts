import { emit } from '@/platform/events'
import { onceOnTop, topPage } from '@/platform/pages'
import { hideToast, showModal } from '@/platform/ui'
import { type RequestOrigin, requestOriginOf } from './requestOrigin'
import { dropMask } from './loadingMask'
import { presentAccountBanPopup, presentLoginConfirmModal } from './loginPrompt'
import { back, navito } from './navigation'
import { showShortMessage } from './shortMessage'
import { inPlace, onTop, relaunch } from './openModes'
import type { ServerReply } from './reply.dto'
import { signInReturn } from './signInReturn'
import { isJsonString } from '@/shared/values'
import { isRecord } from '@/shared/values'

interface ConfirmOptions {
  confirmText?: string
  cancelText?: string
  showCancel?: boolean
  danger?: boolean
  /** handed to the sign-in page when the question turns into the login prompt */
  authNav?: Record<string, unknown>
  /** ask in any case, also when the text speaks of signing in first */
  ask?: boolean
}

export function isServerReply(reply: unknown): reply is ServerReply {
  return isRecord(reply) && 'message' in reply && 'type' in reply
}

export function isSuccess(reply: unknown): reply is ServerReply {
  return isRecord(reply) && reply.type === 'success'
}

/**
 * Shows a reply's message and follows its redirect; false for what is no reply to show. It speaks to the page that
 * asked and closes no other: why something can't be seen waits until that page shows again, and is never told once
 * the page has closed.
 */
export function report(reply: unknown, backWhenEmpty = false, asker: RequestOrigin = requestOriginOf(reply)): boolean {
  const told = reply === null
    ? { message: '敬请期待', redirect: 'back', type: 'error' }
    : isJsonString(reply) ? JSON.parse(reply as string) : reply
  if (!isRecord(told))
    return false

  const { message, type, redirect, url, error_code, kefu_url } = told as ServerReply
  if (error_code === 'ACCOUNT_STATUS_BAN')
    presentAccountBanPopup({ message: String(message ?? ''), kefuUrl: kefu_url ?? '' })
  else if (error_code === 'SESSION_INVALIDATED')
    emit('SessionInvalidated', told)
  else if (asker.isReadOnly && asker.page !== undefined && asker.page !== topPage()?.id)
    onceOnTop(asker.page, () => report(reply, backWhenEmpty, asker))
  else if (type === 'redirect' && url)
    follow(url, inPlace, asker.page)
  else if (message !== undefined && message !== null)
    // A message that is a record is the payload of a success: there is nothing to read aloud.
    toast(isRecord(message) ? '' : String(message), redirect === '' && backWhenEmpty ? 'back' : redirect, type, inPlace, asker.page)
  return true
}

function follow(redirect: string, navMode: number, askedOn: number | undefined) {
  // The member may have left the page while the message was up; the one that shows now must stay then.
  const hasLeft = topPage()?.id !== askedOn
  if (redirect === 'home')
    navito('index/index', {}, relaunch)
  else if (redirect !== 'back')
    navito(redirect, {}, hasLeft && navMode === inPlace ? onTop : navMode)
  else if (!hasLeft)
    back()
}

/** Tells the member something, then goes where `redirect` says; a redirect to the sign-in opens the login prompt. */
export function toast(text: string, redirect?: string, type?: string, navMode = inPlace, askedOn = topPage()?.id): void {
  dropMask()
  if (redirect === 'login' || redirect?.includes('auth/index')) {
    presentLoginConfirmModal({
      title: text || '请先登录',
      content: '该操作需要先登录，是否现在去登录？',
      authNav: redirect === 'login' ? signInReturn() : {},
    })
    return
  }

  if (redirect && type === 'redirect') {
    hideToast()
    follow(redirect, navMode, askedOn)
    return
  }

  const duration = showShortMessage(text, type)
  if (redirect)
    setTimeout(follow, duration, redirect, navMode, askedOn)
}

/** Asks the member. A question about signing in first becomes the login prompt, which answers for itself. */
export async function confirm(content: string, title?: string, options: ConfirmOptions = {}): Promise<boolean> {
  const { ask, authNav = {}, ...texts } = options
  const aboutSignIn = `${title ?? ''} ${content}`.includes('先登录')
  if (aboutSignIn && !ask) {
    presentLoginConfirmModal({ title: title || '请先登录', content, authNav })
    return false
  }
  const answer = await showModal({ title, content, ...(aboutSignIn && { cancelText: '拒绝' }), ...texts })
  return answer.confirmed
}
