/*
 * Checks what happens to a member's open pages and server session when the account changes. The
 * real session code runs against a mocked network, so the tests read the page stack and the
 * recorded requests. Module state such as lastMember outlives a logout, which the first test
 * relies on.
 */
import { createPinia, setActivePinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import { request } from '@/platform/http'
import { openPage, pageStack, registerPages } from '@/platform/pages'
import { login, logout } from './session'

vi.mock('@/platform/http', () => ({ request: vi.fn(async () => ({ status: 200, data: {}, headers: new Headers() })), uploadFile: vi.fn() }))

const member = (uid: number) => ({ uid, groupid: 1, avatar: '', token: `t${uid}` })

it('closes the pages of a member when another one signs in', async () => {
  const paths = ['pages/index/index', 'page-credit/index', 'pages/auth/index']
  registerPages(paths.map(path => ({ path })), Object.fromEntries(paths.map(path => [`/src/${path}.vue`, async () => ({ default: {} })])), { home: 'pages/index/index', defaultTitle: '' })
  setActivePinia(createPinia())
  const open = () => pageStack.value.map(page => page.path)

  login(member(7))
  for (const path of paths)
    await openPage(`/${path}`)
  logout()
  login(member(7))
  await openPage('/pages/auth/index', 'replace')
  expect(open()).toEqual(paths)

  logout()
  login(member(9))
  // lastMember is still 7 after the logout, so this login calls closeCovered. login doesn't await
  // it, hence the polling.
  await vi.waitFor(() => expect(open()).toEqual(['pages/index/index', 'pages/auth/index']))
})

it('ends the session on the server once the network is back, even if another member has signed in', async () => {
  vi.useFakeTimers()
  setActivePinia(createPinia())
  const logouts = () => vi.mocked(request).mock.calls.filter(([call]) => call.url.includes('member.logout')).map(([call]) => call.headers?.['X-AUTH-TOKEN'])
  login(member(7))
  vi.mocked(request).mockClear().mockRejectedValueOnce(new Error('offline'))
  logout()
  login(member(9))
  await vi.advanceTimersByTimeAsync(60_000)
  vi.useRealTimers()
  // The first t7 is the rejected request and the second its repetition, which keeps that token
  // although t9 is current by then.
  expect(logouts()).toEqual(['t7', 't7'])
})
