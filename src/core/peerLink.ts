import { findPage } from '@/platform/pages'
import { navito, page, type PageQuery } from './navigation'
import { onTop } from './openModes'
import { state } from './state'

/**
 * Whether an address from outside may open a page, whichever way it arrives. It may neither start a call nor sign the
 * member out.
 */
export function isOpenToLinks(path: string): boolean {
  // Opening the sign-in page ends the current session.
  const endsSession = state.userinfo.uid > 0 && path === 'pages/auth/index'
  return !endsSession && !findPage(path)?.inner
}

const pathOf = (target: string) => page(target).replace(/^\/|\?.*/gs, '')

/**
 * The safe part of a link from outside: a page of the app or a web address, with no prefix other than "auth:". Undefined
 * for links that would do anything else.
 */
export function safePeerLink(link: string): string | undefined {
  const [prefixes = ''] = /^(\s*(auth|top|wap):)*\s*/i.exec(link) ?? []
  const gate = /auth:/i.test(prefixes) ? 'auth:' : ''
  // Codes often hold web addresses in capitals.
  const target = link.slice(prefixes.length).trim().replace(/^https?:\/\//i, scheme => scheme.toLowerCase())
  const isWebAddress = /^https?:\/\//.test(target)
  const isRoute = target !== '' && !/^(http|[a-z][\w+.-]*:)/i.test(target)
  return (isWebAddress || isRoute) && isOpenToLinks(pathOf(target)) ? gate + target : undefined
}

/** Opens a link from outside: cards, scanned codes, launch queries, push payloads. False when it isn't safe. */
export function openPeerLink(link?: string | null, query?: PageQuery | null, mode = onTop): boolean {
  const target = safePeerLink(link ?? '')
  // Nor may others present an order to pay.
  const isAllowed = target !== undefined && pathOf(target.replace(/^auth:/, '')) !== 'page-credit/pay'
  return isAllowed && navito(target, query, mode) !== false
}
