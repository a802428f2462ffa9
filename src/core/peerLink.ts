import { decoded } from '@/platform/decoded'
import { isReloaded, launchTarget } from '@/platform/launch'
import { findPage } from '@/platform/pages'
import { readAddress, type Target } from '@/platform/pages/address'
import { navito, page, type PageQuery } from './navigation'
import { onTop, relaunch } from './openModes'
import { state } from './state'

/** Whether a page may open without the member having asked for it. It may neither start a call nor sign the member out. */
function mayOpen(path: string): boolean {
  // Opening the sign-in page ends the current session.
  const endsSession = state.userinfo.uid > 0 && path === 'pages/auth/index'
  return !endsSession && !findPage(path)?.acts
}

/** The page that a link names, with its query. A web address contains all of its own. */
function targetOf(link: string, query: PageQuery = {}): Target {
  const route = link.replace(/^auth:/, '')
  return route.startsWith('http') ? readAddress(page(route, query)) : readAddress(page(route), query)
}

/**
 * The safe part of a link: a page of the app or a web address, with no prefix other than "auth:". Undefined for links
 * that would do anything else.
 */
export function safePeerLink(link: string): string | undefined {
  const [prefixes = ''] = /^(\s*(auth|top|wap):)*\s*/i.exec(link) ?? []
  const gate = /auth:/i.test(prefixes) ? 'auth:' : ''
  // Codes often hold web addresses in capitals.
  const target = link.slice(prefixes.length).trim().replace(/^https?:\/\//i, scheme => scheme.toLowerCase())
  const isWebAddress = /^https?:\/\//.test(target)
  const isRoute = target !== '' && !/^(http|[a-z][\w+.-]*:)/i.test(target)
  return (isWebAddress || isRoute) && mayOpen(targetOf(target).path) ? gate + target : undefined
}

/**
 * What opens when a link from outside names a page: the page without the values of its query that only the app itself
 * may give. Undefined if no link may open it.
 */
function linkedPage(target: Target): Target | undefined {
  const { inner, scanned, linkedAs = target.path, innerQuery = [], linkQuery = [] } = findPage(target.path) ?? {}
  if (inner || scanned || !mayOpen(target.path))
    return undefined
  if (linkedAs !== target.path)
    return linkedPage({ path: linkedAs, query: target.query })
  const given = Object.entries(target.query)
  const kept = given.filter(([name, value]) => !innerQuery.includes(name) && (!linkQuery.includes(name) || isOpenToLinks(value)))
  return kept.length === given.length ? target : { path: target.path, query: Object.fromEntries(kept) }
}

/** Whether a link from outside may open the page, with its whole query. The link may be encoded, also more than once. */
function isOpenToLinks(link: string): boolean {
  const plain = decoded(link)
  // An encoded web address isn't one yet.
  const isOpen = /^https?%/i.test(link) || opensWhole(link)
  return isOpen && (plain === link || isOpenToLinks(plain))
}

function opensWhole(link: string): boolean {
  const safe = safePeerLink(link)
  const target = safe === undefined ? undefined : targetOf(safe)
  return target !== undefined && linkedPage(target) === target
}

interface LinkOptions {
  /** values that the app itself adds, such as the chat in which the link was tapped */
  own?: PageQuery
  /** the member has scanned the link */
  isScanned?: boolean
}

/** Opens a link from outside: cards, scanned codes, launch queries, push payloads. False when it isn't safe. */
export function openPeerLink(link?: string | null, query?: PageQuery | null, mode = onTop, { own = {}, isScanned }: LinkOptions = {}): boolean {
  const safe = safePeerLink(link ?? '')
  if (safe === undefined)
    return false
  const target = targetOf(safe, query ?? {})
  const opened = isScanned && findPage(target.path)?.scanned ? target : linkedPage(target)
  // The home page is never on top of others.
  const openMode = opened && findPage(opened.path)?.quit ? relaunch : mode
  if (opened === target)
    return navito(safe, { ...query, ...own }, openMode) !== false
  const gate = safe.startsWith('auth:') ? 'auth:' : ''
  return opened !== undefined && navito(`${gate}/${opened.path}`, { ...opened.query, ...own }, openMode) !== false
}

/** The page to open above the home page at the start: the one that a link names, or the one before a reload. */
export function firstPage(): Target | undefined {
  const target = launchTarget()
  if (!target || !isReloaded())
    return target && linkedPage(target)
  return mayOpen(target.path) ? target : undefined
}
