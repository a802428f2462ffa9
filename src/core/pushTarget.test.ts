/*
 * Checks how a push payload becomes a page with parameters, and how that page is then opened. The
 * first table looks at the resolved target alone. The others replace the page functions, so that
 * they can set the page on top and read the calls that would have opened one.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { openPage, topPage } from '@/platform/pages'
import { navigateByPushPayload, resolvePushTarget } from './pushTarget'

// The module's other exports stay real; only these two are replaced.
vi.mock('@/platform/pages', async original => ({ ...await original<object>(), openPage: vi.fn(async () => {}), topPage: vi.fn() }))

// The void matters: mockClear returns the mock, and Vitest would call a function returned from
// beforeEach as cleanup.
beforeEach(() => void vi.mocked(openPage).mockClear())

function chatOnTop(cid: string, type: string) {
  vi.mocked(topPage).mockReturnValue({ path: 'page-dialog/index', query: { cid, type } } as unknown as ReturnType<typeof topPage>)
}

// A blank redirect gives way to pagePath, but the param beside it is then not used.
it.each([
  ['a chat whose id came as a text', { mode: 'privateChat', cid: '12' }, { page: 'dialog/index', param: { cid: 12, type: 'normal' } }],
  ['a chat without an id', { mode: 'groupChat', cid: 0 }, null],
  ['friend requests', { mode: 'makeFriend' }, { page: 'friend/news', param: {} }],
  ['parameters as JSON text', { redirect: ' a/b ', param: '{"x":1}' }, { page: 'a/b', param: { x: 1 } }],
  ['parameters that are no record', { redirect: 'a/b', param: 'x=1' }, { page: 'a/b', param: {} }],
  ['a blank redirect beside a path', { redirect: ' ', pagePath: 'a/b', param: { x: 1 } }, { page: 'a/b', param: {} }],
  ['nothing', { mode: 'trtcInvite', cid: 3 }, null],
])('a push message names %s', (_, payload, target) => {
  expect(resolvePushTarget(payload)).toEqual(target)
})

const groupChat = { redirect: '/#/pages/dialog/index?cid=7&type=group' }

// The columns are the payload, the cid and type of the chat on top, and the expected openPage
// arguments, undefined for no call. Cid 7 alone is not enough to stay, as the type must match too.
it.each([
  ['leaves the chat that is on top already', groupChat, '7', 'group', undefined],
  ['takes the place of another chat with the same id', groupChat, '7', 'normal', ['/page-dialog/index?cid=7&type=group', 'replace', {}]],
  ['opens wallet notices above any chat', { mode: 'walletNotice' }, '0', 'wallet_notice', ['/page-dialog/index', 'push', { cid: 0, type: 'wallet_notice' }]],
])('a push message %s', (_, payload, cid, type, opened) => {
  chatOnTop(cid, type)
  // True also when the chat is already on top and nothing had to be opened.
  expect(navigateByPushPayload(payload)).toBe(true)
  expect(vi.mocked(openPage).mock.calls).toEqual(opened ? [opened] : [])
})

it('opens nothing but pages and web addresses', () => {
  // Without a page on top, a missing call can't be due to the target being open already.
  vi.mocked(topPage).mockReturnValue(undefined)
  expect(navigateByPushPayload({ redirect: 'core::logout' })).toBe(false)
  expect(navigateByPushPayload({ redirect: 'tel:110' })).toBe(false)
  expect(openPage).not.toHaveBeenCalled()
})
