import { decoded } from '@/platform/decoded'
import { dial, openBrowser } from '@/platform/device'
import { goBack, goHome, onceOnTop, openPage, PageFailed, pageStack, type OpenMode } from '@/platform/pages'
import { encodeWhole } from './addresses'
import { isOwnServer } from './credentials'
import { navitoLocation } from './device'
import { inPlace, onTop, relaunch } from './openModes'
import { isLate, speakingPage } from './requestOrigin'
import { showShortMessage } from './shortMessage'
import { state } from './state'

export type PageQuery = Record<string, unknown>

/** Features whose pages live in a package directory of their own, "page-" and the word. */
const packages = new Set([
  'album',
  'commission',
  'credit',
  'group',
  'member',
  'recommend',
  'ranking',
  'dialog',
  'player',
  'provider',
  'material',
  'mall',
  'operator',
  'botcourse',
  'advertiser',
])

/** Modes by their numbers in links. 4 means "switch to a tab"; all tabs are on the home page, so it is relaunched. */
const openModes = new Map<unknown, OpenMode>([[onTop, 'push'], [inPlace, 'replace'], [relaunch, 'relaunch'], [4, 'relaunch']])
const backMode = 3

/** The operations that a "core::" link of the server may run, by name. Links can't reach anything else of the core. */
export const linkOperations = new Map<string, (argument?: string) => unknown>()

/** The page path of a route or link; empty when it names no page. */
export function page(route = 'index/index', query: PageQuery = {}): string {
  if (!route || route === '#' || /^\s*javascript:/i.test(route))
    return ''

  const target = appendQuery(routeOfWebLink(route), query)
  if (target.startsWith('http'))
    return `/pages/web/index?url=${encodeWhole(target)}`

  const queryStart = target.indexOf('?')
  const path = queryStart < 0 ? target : target.slice(0, queryStart)
  return packagePath(path) + target.slice(path.length)
}

/** The query of an address that starts the app itself; undefined for others. A frame within the app can't show it. */
function startQuery(link: string): string | undefined {
  const [, origin, query = ''] = /^(https?:\/\/[^/?#]+)\/?(\?[^#]*)?(?:#|$)/i.exec(link) ?? []
  return origin?.toLowerCase() === location.origin ? query : undefined
}

/** Links of the app's own web build carry the route behind "#/"; those of other sites stay as they are. */
function routeOfWebLink(link: string) {
  const start = startQuery(link)
  const [, ownPage] = start !== undefined || isOwnServer(link) ? /#(\/(?:pages\/|page-|data-center\/).*)/s.exec(link) ?? [] : []
  if (ownPage)
    return ownPage
  if (start !== undefined)
    return `index/index${start}`
  const marker = '#/pages/'
  if (link.startsWith(marker))
    return link.slice(marker.length)
  const isOwn = link.indexOf('velmora') > 0 || !link.startsWith('http')
  return isOwn ? link.split(marker)[1] ?? link : link
}

/** A name or value that would be read as further pairs, or as another page, is encoded. */
function pairOf([name, value]: [string, unknown]): string {
  const text = String(value)
  return `${encodeURIComponent(name)}=${/[&#]/.test(text) ? encodeURIComponent(text) : text}`
}

function appendQuery(address: string, query: PageQuery) {
  const pairs = Object.entries(query).filter(([, value]) => value !== undefined).map(pairOf)
  if (!pairs.length)
    return address
  return address + (address.includes('?') ? '&' : '?') + pairs.join('&')
}

function packagePath(path: string) {
  const [word = '', ...rest] = path.replace(/^\/pages\//, '').split('/')
  if (packages.has(word))
    return ['', `page-${word}`, ...rest].join('/')
  const absolute = path.startsWith('/') ? path : `/${path}`
  return /^\/(pages\/|page-|data-center\/)/.test(absolute) ? absolute : `/pages${absolute}`
}

/**
 * Opens a link of the app itself or of the server's configuration; false when it names no page.
 * Links that other members wrote go through `openPeerLink`.
 */
export function navito(link?: string | null, query?: PageQuery | null, mode: number = onTop): unknown {
  let target = link ?? ''
  const params = { ...query }

  if (target.startsWith('auth:')) {
    target = target.slice('auth:'.length)
    if (!state.userinfo.uid)
      return navito('auth/index', { rd: encodeWhole(page(target, params)) }, mode)
  }
  if (target.startsWith('top:'))
    target = target.slice('top:'.length)

  const [, prefix = '', rest = ''] = /^(core::|tel:|file:|weapp:|wap:|location:|net:)(.*)$/s.exec(target) ?? []
  switch (prefix) {
    case 'core::': return runOperation(rest)
    case 'tel:': return void dial(rest)
    case 'file:': return navito('player/storage', { url: encodeWhole(rest) }, mode)
    case 'weapp:': return navitoWxapp(rest)
    case 'location:': return openMapLink(rest)
    case 'net:': return openOutside(appendQuery(rest, params))
    case 'wap:': return openTarget(rest, params, mode)
    default: return openTarget(target, params, mode)
  }
}

function runOperation(call: string) {
  const [name = '', argument] = call.split('::')
  const operation = linkOperations.get(name)
  return argument === undefined ? operation?.() : operation?.(argument)
}

function openMapLink(position: string) {
  const [latitude = '', longitude = ''] = position.split(',')
  navitoLocation(latitude, longitude)
}

function openOutside(address: string) {
  if (!openBrowser(address))
    return openTarget(address, {}, onTop)
}

function openTarget(link: string, params: PageQuery, mode: number) {
  if (mode === backMode)
    return void back()

  // Pages get parameters separately, so that values may contain "&". Web addresses need them in the query.
  const isWebAddress = link.startsWith('http')
  const address = isWebAddress ? page(link, params) : page(link)
  if (!address)
    return false

  const openMode = openModes.get(mode)
  // A late answer replaces its own page only, and opens nothing on top of the one that the member has gone to.
  if (openMode !== 'relaunch' && isLate())
    return openMode === 'replace' ? onceOnTop(speakingPage(), () => openTarget(link, params, mode)) : undefined
  if (openMode) {
    return openPage(address.replace(/^\/pages\/trtc\/video(?=\?|$)/, '/pages/trtc/videox'), openMode, isWebAddress ? {} : params)
      .catch(async (error) => {
        console.error(`The page ${address.split('?')[0]} could not be opened:`, error)
        // The server may link to pages that this version of the app doesn't have yet.
        if (error instanceof PageFailed)
          showShortMessage(error.reason === 'load' ? '网络链接失败' : '敬请期待')
        // The page that should have been replaced is finished, so it closes.
        if (error instanceof PageFailed && error.reason === 'unknown' && openMode === 'replace')
          await back()
        // After signing out, no page of the member may stay open. The home page is available offline.
        if (openMode === 'relaunch' && !state.userinfo.uid)
          void goHome()
      })
  }
}

/** Back by `delta` pages, or the home page afresh when there are not as many. False when a page refuses. */
export function back(delta = 1): Promise<boolean> {
  return pageStack.value.length > delta ? goBack(delta) : goHome()
}

/** `spec`: app id, path, original id and web address of a mini program, separated by ",". */
export function navitoWxapp(spec: string) {
  const plain = decoded(spec)
  if (plain.startsWith('CustomerService:'))
    return false
  const [appid = '', path = '', original = '', weburl = ''] = plain.split(',')
  navito('wxapp/index', { appid, path: encodeURIComponent(path), weburl, original })
}

export function scan() {
  navito('index/scan')
}
