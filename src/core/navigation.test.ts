/*
 * Checks which page address a link becomes and what is then opened, first for links of the app
 * through `page` and `navito`, then for links of other members through `openPeerLink`. The
 * functions that open and leave pages are spies laid over the real page module, so nothing opens
 * and the assertions read the recorded calls. Which member is signed in, which page is on top and
 * how many pages are open are shared state that the tests set before they call.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { openBrowser } from '@/platform/device'
import { goBack, goHome, onceOnTop, type OpenPage, openPage, pageStack, registerPages, topPage } from '@/platform/pages'
import { linkOperations, navito, navitoWxapp, page } from './navigation'
import { openPeerLink, safePeerLink } from './peerLink'
import { currentOrigin, rememberOrigin } from './requestOrigin'
import { state } from './state'

// The real module stays underneath because `registerPages` and the page lookup of `openPeerLink`
// are needed as they are. `openPage` has to return a promise, since `navito` chains `catch` to its
// result.
vi.mock('@/platform/pages', async original => ({
  ...await original<object>(),
  openPage: vi.fn(async () => {}),
  goBack: vi.fn(async () => true),
  goHome: vi.fn(async () => true),
  topPage: vi.fn(),
  onceOnTop: vi.fn(),
  pageStack: { value: [] as unknown[] },
}))
vi.mock('@/platform/device', () => ({ openBrowser: vi.fn(() => true), dial: vi.fn() }))

beforeEach(() => {
  // Forgets the recorded calls only; the implementations given in the mocks above stay in force.
  vi.clearAllMocks()
  state.userinfo = { ...state.userinfo, uid: 0 }
})

// Route, query, expected address. "member" is among the packages and becomes "/page-member", while
// "groupmaterial" isn't and goes below "/pages/". A value with "&" or "#" is encoded, so
// `1&forward=b` arrives as one value, `1%26forward%3Db`. Addresses of other sites go whole into
// the `url` of the web page, which is why their "%3F" turns into "%253F".
it.each([
  ['', {}, ''],
  ['#', {}, ''],
  [' JavaScript:alert(1)', {}, ''],
  ['member/index', { uid: 5, from: 'a' }, '/page-member/index?uid=5&from=a'],
  ['member/index?uid=5', { from: 'a' }, '/page-member/index?uid=5&from=a'],
  ['album/post', { a: '1&forward=b', 'c=2&d': '#/pages/credit/pay' }, '/page-album/post?a=1%26forward%3Db&c%3D2%26d=%23%2Fpages%2Fcredit%2Fpay'],
  ['/pages/dialog/index', {}, '/page-dialog/index'],
  ['index/index', {}, '/pages/index/index'],
  ['mall', {}, '/page-mall'],
  ['groupmaterial/list', {}, '/pages/groupmaterial/list'],
  ['data-center/pages/center/index', {}, '/data-center/pages/center/index'],
  ['/page-member/index', {}, '/page-member/index'],
  ['/#/pages/dialog/index?cid=3', {}, '/page-dialog/index?cid=3'],
  ['https://velmora.test/h5/#/pages/dialog/index?cid=3', {}, '/page-dialog/index?cid=3'],
  [`${location.origin}/?fromuid=5#/page-member/index?uid=5`, {}, '/page-member/index?uid=5'],
  ['https://other.test/?i=1&to=a%3Fb%3D0%26c%3D1', {}, '/pages/web/index?url=https%3A%2F%2Fother.test%2F%3Fi%3D1%26to%3Da%253Fb%253D0%2526c%253D1'],
  ['https://other.test/#/pages/a?b=1', {}, '/pages/web/index?url=https%3A%2F%2Fother.test%2F#%2Fpages%2Fa%3Fb%3D1'],
])('the page of %j with %j', (route, query, path) => expect(page(route, query)).toBe(path))

it('hands parameters to a page beside its address', () => {
  // The name isn't encoded although it contains "&", because parameters of app pages travel as an
  // object and not within the address.
  navito('dialog/index?cid=3', { name: 'Salt & Pepper' }, 1)
  expect(openPage).toHaveBeenCalledWith('/page-dialog/index?cid=3', 'replace', { name: 'Salt & Pepper' })
  expect(navito('#')).toBe(false)
  expect(openPage).toHaveBeenCalledTimes(1)
})

// Columns after the name: mode, id of the page on top when the answer arrives, calls of
// `openPage`, calls of `onceOnTop`. The request always starts on page 1.
it.each([
  ['opens on top of its own page', 0, 1, 1, 0],
  ['opens nothing on top of the page that the member has gone to', 0, 2, 0, 0],
  ['replaces its own page once the member is back on it', 1, 2, 0, 1],
  ['replaces all pages wherever the member is', 2, 2, 1, 0],
])('an answer %s', async (_, mode, pageAtReply, opened, waiting) => {
  vi.mocked(topPage).mockReturnValue({ id: 1 } as OpenPage)
  // Must be taken while page 1 is still on top; the next line moves the member before the answer
  // is handled.
  const origin = currentOrigin()
  vi.mocked(topPage).mockReturnValue({ id: pageAtReply } as OpenPage)
  rememberOrigin({}, origin)
  await Promise.resolve()
  navito('member/index', {}, mode)
  expect([vi.mocked(openPage).mock.calls.length, vi.mocked(onceOnTop).mock.calls.length]).toEqual([opened, waiting])
  // A tap or a message of the socket has nothing to do with the answer.
  await new Promise(resolve => setTimeout(resolve))
  // The same call now opens at once, even in the rows where page 2 is on top, hence one more than
  // before.
  navito('member/index', {}, mode)
  expect(openPage).toHaveBeenCalledTimes(opened + 1)
})

it('sends visitors to the sign-in page first', () => {
  navito('auth:member/index')
  // `rd` holds the finished page address, encoded, so that the sign-in page knows where to go on.
  expect(openPage).toHaveBeenLastCalledWith('/pages/auth/index', 'push', { rd: '%2Fpage-member%2Findex' })
  state.userinfo = { ...state.userinfo, uid: 7 }
  navito('auth:member/index')
  expect(openPage).toHaveBeenLastCalledWith('/page-member/index', 'push', {})
})

it('runs registered operations only', () => {
  linkOperations.set('greet', name => `hello ${name}`)
  expect(navito('core::greet::you')).toBe('hello you')
  expect(navito('core::logout')).toBeUndefined()
  // Operations are looked up in a Map, so a name that every plain object inherits finds nothing
  // either.
  expect(navito('core::constructor')).toBeUndefined()
})

it('shows a web address in the app when the browser cannot be asked', () => {
  vi.mocked(openBrowser).mockReturnValueOnce(false)
  // The query joins the address before the browser is asked, so the web page gets it within `url`
  // and no separate parameters.
  navito('net:https://a.test/x', { b: 1 })
  expect(openPage).toHaveBeenCalledWith('/pages/web/index?url=https%3A%2F%2Fa.test%2Fx%3Fb%3D1', 'push', {})
})

it('goes back one page in mode 3, home when there is none', () => {
  const stack = pageStack as { value: unknown[] }
  // Two open pages are more than the one to go back by; with a single page `back` turns to
  // `goHome`. The link itself plays no part in this mode.
  stack.value = [1, 2]
  navito('member/index', {}, 3)
  expect(goBack).toHaveBeenCalledWith(1)
  stack.value = [1]
  navito('member/index', {}, 3)
  expect(goHome).toHaveBeenCalled()
})

it('hands a mini program over with its four parts', () => {
  // The whole text is decoded before it is split at the commas. Only the path is encoded again.
  navitoWxapp(encodeURIComponent('wx1,pages/a?b=1&c=2,gh_1,https://a.test/?x=1&y=2'))
  expect(openPage).toHaveBeenCalledWith('/pages/wxapp/index', 'push', {
    appid: 'wx1',
    path: 'pages%2Fa%3Fb%3D1%26c%3D2',
    original: 'gh_1',
    weburl: 'https://a.test/?x=1&y=2',
  })
})

// "auth:" survives and "top:" is dropped. What follows the prefixes may not begin with another
// scheme, so "core:", "tel:" and "net:" are refused, also behind "auth:".
it.each([
  ['member/index?uid=5', 'member/index?uid=5'],
  ['web/index?url=https%3A%2F%2Fa.test', 'web/index?url=https%3A%2F%2Fa.test'],
  ['HTTPS://a.test/X', 'https://a.test/X'],
  [' auth:top:member/index', 'auth:member/index'],
  ['auth:core::logout', undefined],
  ['top: CORE::logout', undefined],
  ['tel:123', undefined],
  ['net:https://a.test', undefined],
  ['auth:javascript:alert(1)', undefined],
  ['httpx://a.test', undefined],
  ['', undefined],
])('a link of another member: %j', (link, target) => {
  expect(safePeerLink(link)).toBe(target)
  expect(openPeerLink(link)).toBe(target !== undefined)
})

it.each([
  ['auth/index?act=login', 0, true],
  ['auth/index?act=login', 1, false],
  ['auth:/pages/auth/index', 1, false],
  ['#/pages/auth/index', 1, false],
  ['credit/pay?tid=1', 1, false],
  ['/page-credit/pay?tid=1', 1, false],
  ['credit/index', 1, true],
  ['trtc/videox?cid=5', 1, false],
  ['auth:/pages/trtc/videox?cid=5', 0, false],
  [`${location.origin}/?fromuid=5#/pages/trtc/videox?cid=5`, 1, false],
  ['https://other.test/#/pages/trtc/videox?cid=5', 1, true],
])('%j of another member, seen by %i, opens: %s', (link, uid, isOpened) => {
  // `acts` and `inner` each close a page to links, however the link spells its path. The same path
  // behind "#" on another site opens, since that link only leads to the web page.
  registerPages([{ path: 'pages/trtc/videox', acts: true }, { path: 'page-credit/pay', inner: true }], {}, { home: '', defaultTitle: '' })
  state.userinfo.uid = uid
  expect(openPeerLink(link)).toBe(isOpened)
})
