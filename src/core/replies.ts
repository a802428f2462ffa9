import { emit } from '@/platform/events'
import { cancelLeaving, leaveLater, onceOnTop, topPage } from '@/platform/pages'
import { hideToast, showModal } from '@/platform/ui'
import { isJsonString, isRecord } from '@/shared/values'
import { noteReason, titleWithForm } from './leftForms'
import { dropMask } from './loadingMask'
import { presentAccountBanPopup, presentLoginConfirmModal } from './loginPrompt'
import { back, navito } from './navigation'
import { inPlace, relaunch } from './openModes'
import type { ServerReply } from './reply.dto'
import { isLate, noteRefusal, type RequestOrigin, requestOriginOf, speakingPage } from './requestOrigin'
import { showShortMessage } from './shortMessage'
import { signInReturn } from './signInReturn'

interface ConfirmOptions {
  confirmText?: string
  cancelText?: string
  showCancel?: boolean
  danger?: boolean
  /** handed to the sign-in page when the question turns into the login prompt */
  authNav?: Record<string, unknown>
  /** show the question even if its text asks to sign in first, which would otherwise open the login prompt */
  ask?: boolean
}

/** Whether a reply is a message instead of data. A success that has neither a text nor a link only brings data. */
export function isServerReply(reply: unknown): reply is ServerReply {
  if (!isRecord(reply) || !('type' in reply))
    return false
  const { type, message, redirect, url } = reply
  return type === 'error' || ('message' in reply && !(type === 'success' && !message && !redirect && !url))
}

export function isSuccess(reply: unknown): reply is ServerReply {
  return isRecord(reply) && reply.type === 'success'
}

const asksToSignIn = (redirect: unknown) => redirect === 'login' || String(redirect ?? '').includes('auth/index')

/** Whether a message takes the member to another page. The login prompt doesn't: it may be declined. */
export function leadsAway({ type, redirect, url }: ServerReply, backWhenEmpty = false): boolean {
  return (type === 'redirect' && Boolean(url)) || (redirect === '' ? backWhenEmpty : Boolean(redirect) && !asksToSignIn(redirect))
}

/**
 * Shows a reply's message and follows its redirect; false when there is nothing to show. Only the page that sent the
 * request may be closed. A refusal to read data waits until that page is on top again, and is dropped when the page was
 * closed.
 */
export function report(reply: unknown, backWhenEmpty = false, origin: RequestOrigin = requestOriginOf(reply)): boolean {
  const content = reply === null
    ? { message: '敬请期待', redirect: 'back', type: 'error' }
    : isJsonString(reply) ? JSON.parse(reply as string) : reply
  if (!isRecord(content))
    return false

  const { msg, message = msg, type, redirect, url, error_code, kefu_url } = content as ServerReply
  const hasNoData = origin.isReadOnly && !isSuccess(content)
  if (hasNoData)
    noteRefusal(origin.page, isRecord(message) ? '' : String(message ?? ''))
  if (error_code === 'ACCOUNT_STATUS_BAN')
    presentAccountBanPopup({ message: String(message ?? ''), kefuUrl: kefu_url ?? '' })
  else if (error_code === 'SESSION_INVALIDATED')
    emit('SessionInvalidated', content)
  else if (origin.isReadOnly && origin.page !== undefined && origin.page !== topPage()?.id)
    onceOnTop(origin.page, () => report(reply, backWhenEmpty, origin))
  else if (type === 'redirect' && url)
    follow(url, inPlace, origin.page)
  else if (message !== undefined && message !== null)
    // A record as the message is the payload of a success, not a text. A refused reload leaves the success before it in place.
    toast(isRecord(message) || (hasNoData && requestOriginOf(reply).isResultShown?.()) ? '' : String(message), redirect === '' && backWhenEmpty ? 'back' : redirect, type, inPlace, origin.page)
  return true
}

const opensCashier = (redirect: string) => /credit\/pay\b/.test(redirect)

async function follow(redirect: string, navMode: number, pageId = topPage()?.id, hasSucceeded = false) {
  cancelLeaving(pageId)
  if (topPage()?.id !== pageId) {
    // What the member does on another page goes on. If they come back, the page leads on before its action is repeated.
    if (opensCashier(redirect))
      showShortMessage('订单待支付，可在「我的订单」中继续')
    if (hasSucceeded && redirect !== 'back')
      onceOnTop(pageId, () => follow(redirect, navMode, pageId, hasSucceeded))
  }
  else if (redirect === 'home') {
    navito('index/index', {}, relaunch)
  }
  else if (redirect === 'back') {
    back()
  }
  else {
    const opening = navito(redirect, {}, navMode)
    await opening
    // If the next page couldn't be opened, a page that has succeeded closes all the same, unless its order isn't paid yet.
    if (hasSucceeded && !opensCashier(redirect) && opening && topPage()?.id === pageId)
      back()
  }
}

/**
 * Shows a toast, then follows `redirect` if the member is still on the page that speaks; unless it tells a refusal, the
 * page only lets the member go back until then. A redirect to the sign-in opens the login prompt.
 */
export function toast(text: string, redirect?: string, type?: string, navMode = inPlace, pageId = speakingPage()): void {
  dropMask()
  if (asksToSignIn(redirect)) {
    presentLoginConfirmModal({
      title: text || '请先登录',
      content: '该操作需要先登录，是否现在去登录？',
      authNav: redirect === 'login' ? signInReturn() : {},
    })
    return
  }

  const hasLeft = topPage()?.id !== pageId
  if (redirect && (type === 'redirect' || (hasLeft && opensCashier(redirect)))) {
    hideToast()
    follow(redirect, navMode, pageId, type === 'success')
    return
  }

  noteReason(pageId, text, type === 'error')
  const duration = showShortMessage(text, type)
  if (redirect)
    leaveLater(pageId, duration, () => follow(redirect, navMode, pageId, type === 'success'), type === 'error')
}

/**
 * Asks the member to confirm. A text that asks to sign in first opens the login prompt instead and gives false. A late
 * answer asks nothing and gives false, since the member has left the page that the question is about.
 */
export async function confirm(content: string, title?: string, options: ConfirmOptions = {}): Promise<boolean> {
  const { ask, authNav = {}, ...texts } = options
  const aboutSignIn = `${title ?? ''} ${content}`.includes('先登录')
  if (aboutSignIn && !ask) {
    presentLoginConfirmModal({ title: title || '请先登录', content, authNav })
    return false
  }
  if (options.showCancel !== false && isLate())
    return false
  const answer = await showModal({ title: options.showCancel === false ? titleWithForm(speakingPage(), title) : title, content, ...(aboutSignIn && { cancelText: '拒绝' }), ...texts })
  return answer.confirmed
}
