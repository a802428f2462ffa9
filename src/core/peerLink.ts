import { navito, page, type PageQuery } from './navigation'
import { onTop } from './openModes'
import { state } from './state'

/**
 * The safe part of a link from another member: a page of the app or a web address, with no prefix other than "auth:".
 * Undefined for links that would do anything else.
 */
export function safePeerLink(link: string): string | undefined {
  const [prefixes = ''] = /^(\s*(auth|top|wap):)*\s*/i.exec(link) ?? []
  const target = link.slice(prefixes.length).trim()
  const gate = /auth:/i.test(prefixes) ? 'auth:' : ''

  // Codes often hold web addresses in capitals.
  const [scheme] = /^https?:\/\//i.exec(target) ?? []
  if (scheme)
    return gate + scheme.toLowerCase() + target.slice(scheme.length)

  const isRoute = target !== '' && !/^(http|[a-z][\w+.-]*:)/i.test(target)
  return isRoute ? gate + target : undefined
}

/** Opening the sign-in page ends the current session. */
export const endsSession = (path: string) => state.userinfo.uid > 0 && /^\/?pages\/auth\/index$/.test(path)

/** Links from others may neither sign the member out nor open an order to pay. */
function isForbidden(target: string): boolean {
  const [path = ''] = page(target.replace(/^auth:/, '')).split('?')
  return endsSession(path) || path === '/page-credit/pay'
}

/** Opens a link from outside: cards, scanned codes, launch queries, push payloads. False when it isn't safe. */
export function openPeerLink(link?: string | null, query?: PageQuery | null, mode = onTop): boolean {
  const target = safePeerLink(link ?? '')
  return target !== undefined && !isForbidden(target) && navito(target, query, mode) !== false
}
