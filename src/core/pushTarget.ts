import { topPage } from '@/platform/pages'
import { positiveInteger } from '@/shared/positiveInteger'
import { isRecord, parseRecord } from '@/shared/values'
import { inPlace, onTop } from './openModes'
import { openPeerLink } from './peerLink'

export interface PushTarget {
  page: string
  param: Record<string, unknown>
}

function trimmed(value: unknown) {
  return typeof value === 'string' ? value.trim() : ''
}

/** The page that a tapped push message names, if any. */
export function resolvePushTarget(payload: unknown): PushTarget | null {
  if (!isRecord(payload))
    return null

  const redirect = trimmed(payload.redirect)
  if (redirect)
    return { page: redirect, param: parseRecord(payload.param) ?? {} }

  const pagePath = trimmed(payload.pagePath)
  if (pagePath)
    return { page: pagePath, param: {} }

  const cid = positiveInteger(payload.cid)
  switch (payload.mode) {
    case 'privateChat':
      return cid ? { page: 'dialog/index', param: { cid, type: 'normal' } } : null
    case 'groupChat':
      return cid ? { page: 'dialog/index', param: { cid, type: 'group' } } : null
    case 'walletNotice':
      return { page: 'dialog/index', param: { type: 'wallet_notice', cid: 0 } }
    case 'makeFriend':
      return { page: 'friend/news', param: {} }
    default:
      return null
  }
}

/** The conversation that a target opens, if it is one of a member or a group. */
export function extractDialogKey({ page, param }: PushTarget): { cid: number, type: string } | null {
  if (!page.includes('dialog/index'))
    return null

  const { cid: given, type } = Object.keys(param).length ? param : dialogQuery(page)
  const cid = positiveInteger(given)
  return cid ? { cid, type: typeof type === 'string' ? type : '' } : null
}

function dialogQuery(page: string): Record<string, unknown> {
  return { cid: /[?&]cid=(\d+)/.exec(page)?.[1], type: /[?&]type=([\w-]+)/.exec(page)?.[1] }
}

/** Opens the target of a tapped push message; a chat replaces another chat on top. False when there is nothing to open. */
export function navigateByPushPayload(payload: unknown): boolean {
  const target = resolvePushTarget(payload)
  if (!target)
    return false

  const chat = extractDialogKey(target)
  const top = topPage()
  if (!chat || !top?.path.includes('page-dialog/index'))
    return openPeerLink(target.page, target.param, onTop)

  const { cid, type = '' } = top.query
  return (positiveInteger(cid) === chat.cid && type === chat.type) || openPeerLink(target.page, target.param, inPlace)
}
