import { positiveInteger } from './positiveInteger'
import { isRecord } from './records'

export interface PushTarget {
  page: string
  param: Record<string, unknown>
}

/** Payloads and their parameters come as records or as the JSON text of one. */
export function parseRecord(value: unknown): Record<string, unknown> | undefined {
  try {
    const record: unknown = typeof value === 'string' ? JSON.parse(value) : value
    return isRecord(record) ? record : undefined
  }
  catch {
    return undefined
  }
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
