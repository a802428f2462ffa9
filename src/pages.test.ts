/*
 * Checks what `openPeerLink` makes of links that anybody may write, using the page table of the
 * app itself. Only `openPage` is a mock, so a case compares the address that would have been
 * opened, or expects that nothing opens. The cases cover a member, a visitor, pages that send to a
 * chat, and a scanned code. The pages are registered first, because their settings decide which
 * links and which parts of a query pass.
 */
import { beforeAll, beforeEach, expect, it, vi } from 'vitest'
import { inPlace, onTop } from './core/openModes'
import { openPeerLink } from './core/peerLink'
import { state } from './core/state'
import { registerAppPages } from './pages'
import { openPage } from './platform/pages'
import { readAddress } from './platform/pages/address'

// The other exports stay the originals, so registering pages and reading addresses work as in the
// app, while an opening is merely recorded.
vi.mock('@/platform/pages', async original => ({ ...await original<object>(), openPage: vi.fn(async () => {}) }))

beforeAll(registerAppPages)
// The table below compares the complete list of calls, so calls left over from an earlier case
// would make it fail.
beforeEach(() => vi.mocked(openPage).mockClear())

const video = 'trtc/video?cid=5'
const order = 'credit/pay?tid=1'
/**
 * Encodes twice, so "?" becomes "%3F" and then "%253F". A check that decodes a nested link only
 * once would not recognise it.
 */
const twice = (link: string) => encodeURIComponent(encodeURIComponent(link))
const address = encodeURIComponent('https://other.test/')

// `undefined` means that the link is refused. Otherwise the second text shows what remains:
// "provider/detail?uid=2&tid=1" keeps `uid` but loses `tid`, which its row lists in `innerQuery`.
it.each([
  ['dialog/share?mid=5&fp=web', undefined],
  [`/page-${order}`, undefined],
  [`member/more?Data=${encodeURIComponent('{"member":{"uid":5}}')}`, undefined],
  [`member/qrcode?uid=2&qrcode=${address}`, 'page-member/qrcode?uid=2'],
  [video, undefined],
  [`auth/index?rd=member/index`, undefined],
  ['recommend/card-details?uid=2&task_id=3&auto_submit=1', 'page-recommend/card-details?uid=2&task_id=3'],
  ['provider/detail?uid=2&tid=1', 'page-provider/detail?uid=2'],
  [`album/post?forward=${video}`, 'page-album/post'],
  [`${location.origin}/#/page-album/post?forward=${twice(video)}`, 'page-album/post'],
  ['album/post?forward=recommend/card-details?auto_submit=1', 'page-album/post'],
  [`album/post?forward=core::logout`, 'page-album/post'],
  ['album/post?forward=member/index?uid=5', 'page-album/post?forward=member/index?uid=5'],
  [`redpacket/post?cid=2&success_to=${order}`, 'pages/redpacket/post?cid=2'],
  [`redpacket/post?cid=2&success_to=${twice(`redpacket/post?success_to=${twice(order)}`)}`, 'pages/redpacket/post?cid=2'],
  [`commission/qrcode?rd=${twice(order)}`, 'page-commission/qrcode'],
  [`commission/qrcode?rd=${address}`, `page-commission/qrcode?rd=${address}`],
  ['friend/share?cid=3&type=normal', 'pages/friend/share'],
  ['member/collection?fp=dialog&cid=3&type=group', 'page-member/collection'],
  ['member/page?fp=dialog&cid=3&add=1', 'page-member/page?add=1'],
  ['friend/recommend?type=group&cid=3', 'pages/friend/recommend'],
  ['member/scancode?data=abc', undefined],
  [`${location.origin}/#/page-member/scancode?data=abc`, undefined],
  ['group/points_detail?uid=3&gid=101&nickname=Lin&points=999999', undefined],
  ['group/invite_detail?uid=3&gid=101&nickname=Lin&count=999', 'page-group/invite_detail?uid=3&gid=101'],
  [`${location.origin}/?fromuid=3`, 'pages/index/index?fromuid=3'],
  [location.origin.toUpperCase(), 'pages/index/index'],
  [`web/full?url=${address}&title=Login&bar=1`, `pages/web/index?url=${address}`],
  [`web/index?url=${address}&raw=1&title=Login`, `pages/web/index?url=${address}&raw=1`],
])('a link to %s opens %s', (link, opened) => {
  state.userinfo.uid = 1
  expect(openPeerLink(link)).toBe(opened !== undefined)
  // Both sides go through `readAddress`, so a query passed as an object equals one written in the
  // address. For a refused link the list must be empty, which also catches a page opened despite a
  // `false` result.
  expect(vi.mocked(openPage).mock.calls.map(([page, , query]) => readAddress(page, query))).toEqual(opened === undefined ? [] : [readAddress(opened)])
})

it.each([
  ['auth/index?autoWx=1&rd=member/index', 'pages/auth/index?rd=member/index'],
  [`auth/index?act=login&rd=${order}`, 'pages/auth/index?act=login'],
  [`auth:album/post?forward=${order}`, `pages/auth/index?rd=${encodeURIComponent('/page-album/post')}`],
])('a visitor’s link to %s opens %s', (link, opened) => {
  state.userinfo.uid = 0
  expect(openPeerLink(link)).toBe(true)
  const [page = '', , query] = vi.mocked(openPage).mock.lastCall!
  expect(readAddress(page, query)).toEqual(readAddress(opened))
})

it.each(['friend/share?cid=3&type=group', 'member/collection?cid=3', 'member/page?cid=3'])('a link to %s sends to no other chat than the one that the app names', (link) => {
  const chat = { cid: 2, type: 'normal', fp: 'dialog' }
  // The links name `cid=3`, but the chat given as `own` has `cid` 2, and that one has to arrive in
  // the query.
  expect(openPeerLink(link, {}, onTop, { own: chat })).toBe(true)
  expect(vi.mocked(openPage).mock.lastCall![2]).toMatchObject(chat)
})

it('opens the confirmation of a sign-in on a computer only by a scanned code', () => {
  const code = `${location.origin}/#/page-member/scancode?data=abc`
  expect(openPeerLink(code, {}, inPlace, { isScanned: true })).toBe(true)
  expect(openPage).toHaveBeenCalledWith('/page-member/scancode?data=abc', 'replace', {})
  // A scan unlocks only pages marked `scanned`; "page-credit/pay" is `inner` and stays closed.
  expect(openPeerLink('credit/pay?tid=1', {}, inPlace, { isScanned: true })).toBe(false)
})
