import { navito, page, type PageQuery } from './navigation'
import { onTop } from './openModes'
import { state } from './state'

/**
 * The part of a link that another member may decide: a page of the app or a web address, at most behind the
 * sign-in gate. Nothing for links that would do anything else.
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

/** The sign-in page ends the session that there is. */
export const endsSession = (path: string) => state.userinfo.uid > 0 && /^\/?pages\/auth\/index$/.test(path)

/** Nobody's link signs the member out, or puts somebody's order before them to be paid. */
function isClosed(target: string): boolean {
  const [path = ''] = page(target.replace(/^auth:/, '')).split('?')
  return endsSession(path) || path === '/page-credit/pay'
}

/**
 * Opens a link that came from outside: cards, scanned codes, launch queries, push payloads.
 * False when it is none that a stranger may open.
 */
export function openPeerLink(link?: string | null, query?: PageQuery | null, mode = onTop): boolean {
  const target = safePeerLink(link ?? '')
  return target !== undefined && !isClosed(target) && navito(target, query, mode) !== false
}
