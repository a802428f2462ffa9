/*
 * Runs the sign-in page's shared state and actions inside a test page that renders nothing, with
 * server requests, the push service and the provider list mocked. `open` mounts the page with a
 * query and lets its first requests settle; the tests then call the actions held in `page` and
 * read `page.state`. Pinia, the storage and the core state are reset before each test, and the
 * page in `app` is unmounted after it.
 */
import { flushPromises, type VueWrapper } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { get, post } from '@/core/requests'
import { login } from '@/core/session'
import { initialState, state as core } from '@/core/state'
import { storage } from '@/platform/storage'
import { openTestPage } from '@/platform/testing'
import { hideToast, ui } from '@/platform/ui'
import { provideSignIn, type SignIn } from './useSignIn'

vi.mock('@/core/endSession')
vi.mock('@/core/requests', () => ({ ask: vi.fn(), get: vi.fn(), post: vi.fn(), request: vi.fn(), serve: vi.fn() }))
vi.mock('@/platform/push', () => ({ pushClientId: async () => 'phone' }))
vi.mock('@/platform/signInProviders', () => ({ providers: async () => [] }))

const config = { agreement: 'https://a.test/privacy', privacy: 'https://a.test/agreement', authkey: 'k', regMethods: { mobile: '手机号' } }
const avatar = (url: string) => ({ type: 'success', message: '', data: { avatar: url } })

let app: VueWrapper
let page: SignIn

async function open(query: Record<string, unknown> = {}) {
  app = await openTestPage({
    setup() {
      page = provideSignIn()
      return () => null
    },
  }, query)
  await flushPromises()
}

/**
 * `typeusername` doesn't return its avatar request, so a test has to flush promises before a reply
 * shows up in the state.
 */
async function type(username: string) {
  page.state.postdata.username = username
  page.typeusername()
}

beforeEach(() => {
  setActivePinia(createPinia())
  storage.clear()
  Object.assign(core, initialState())
  vi.mocked(get).mockResolvedValue(config)
})

afterEach(() => app.unmount())

it('shows the avatar of the current user name, not of an earlier one', async () => {
  const answers: ((reply: unknown) => void)[] = []
  // Each request parks its resolver in `answers` in the order of typing, which lets the test
  // answer them in any order.
  vi.mocked(post).mockImplementation(() => new Promise(resolve => answers.push(resolve)))
  await open()
  type('13800000001')
  type('13800000002')
  // The newer name is answered first. The reply for 13800000001 then arrives while the field holds
  // 13800000002, so it is dropped.
  answers[1]?.(avatar('two.png'))
  answers[0]?.(avatar('one.png'))
  await flushPromises()
  expect(page.state).toMatchObject({ avatar: 'two.png', inputfocus: 'password' })

  // A reply about an unknown name must not open the registration after the field has been emptied.
  type('13800000009')
  type('')
  answers[2]?.({ type: 'error', message: '' })
  await flushPromises()
  expect(page.state).toMatchObject({ action: 'login', inputfocus: '' })
})

it('asks for consent if there are documents, and keeps the choice', async () => {
  await open()
  const { postdata, data } = page.state
  expect(postdata.isagree).toBe(false)
  page.doAgree()
  // The configuration is applied again whenever the page is shown, and that must not undo a choice
  // the member has made.
  page.applyAgreementState(data)
  expect(postdata.isagree).toBe(true)
  app.unmount()

  await open({ isagree: 'true' })
  page.applyAgreementState(data)
  expect(page.state.postdata.isagree).toBe(true)
})

it.each([
  ['nothing', {}, 'home'],
  ['a page with its query', { rd: '%2Fpage-group%2Fdetail%3Fgid%3D5%26fromuid%3D3' }, '/page-group/detail?gid=5&fromuid=3'],
  ['an operation of the app', { rd: 'core::logout' }, 'home'],
  ['a script', { rd: 'javascript:alert(1)' }, 'home'],
  ['the sign-in page itself', { rd: '/pages/auth/index' }, 'home'],
  ['a member’s code', { uid: '4' }, '/page-member/index?uid=4'],
])('opened with %s, continues at the right page', async (_, query, target) => {
  await open(query)
  expect(page.state.redirecturl).toBe(target)
})

it('discards a pending sign-in with WeChat when the configuration is refused', async () => {
  // Only the request made by `open` is refused; the later `loadConfig` gets `config` from
  // `beforeEach` again.
  vi.mocked(get).mockResolvedValueOnce({ type: 'error', message: '维护中' })
  await open({ autoWx: '1', isagree: 'true' })
  // Removes the toast of the refusal, so that the check below sees only what comes after it.
  hideToast()
  await page.loadConfig()
  await flushPromises()
  expect(ui.toast?.text).not.toBe('当前环境不支持微信一键登录')
})

it('signs out the current member', async () => {
  login({ uid: 7, groupid: 1, avatar: '', token: 't' })
  storage.set('redirect_fromuid', 5)
  await open()
  // The referrer is 0 and not the stored 5, because signing out clears the stored one before the
  // page reads it.
  expect([core.userinfo.uid, page.state.fromuid]).toEqual([0, 0])
})
