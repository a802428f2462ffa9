/*
 * Tests the password form and the switches with the request functions mocked, so a test can choose
 * the replies and count the posts. Before each test the core gets its initial state and a login
 * with uid 7. Fake timers let the delayed sign-out happen on demand.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { ref } from 'vue'
import { core } from '@/core'
import { get, post } from '@/core/requests'
import { initialState } from '@/core/state'
import { openTestPage } from '@/platform/testing'
import { ui } from '@/platform/ui'
import { emptyRecord } from './emptyRecord'
import { usePassword } from './usePassword'
import { useSettings } from './useSettings'

vi.mock('@/core/endSession')
// Vitest moves these calls above the imports, so the core is loaded with the mocks already in
// place.
vi.mock('@/core/requests', () => ({ ask: vi.fn(), get: vi.fn(), post: vi.fn(), request: vi.fn(), serve: vi.fn() }))

beforeEach(() => {
  vi.useFakeTimers()
  setActivePinia(createPinia())
  // The tests share one `core`, so a session or a switch left by one of them would otherwise reach
  // the next.
  Object.assign(core, initialState())
  vi.mocked(get).mockReset().mockResolvedValue({})
  vi.mocked(post).mockReset().mockResolvedValue({ type: 'success', message: '' })
  core.login({ uid: 7, groupid: 1, avatar: '', token: 't' })
})

afterEach(() => vi.useRealTimers())

/**
 * Runs usePassword in the setup of a mounted component. Setup runs during mount, so `dialog` is
 * assigned when mount returns. The comma expression makes setup return a render function that
 * draws nothing.
 */
function passwordDialog(repassport: boolean) {
  const record = ref({ ...emptyRecord(), repassport })
  let dialog!: ReturnType<typeof usePassword>
  mount({ setup: () => (dialog = usePassword(record, () => {}), () => null) })
  return { record, dialog }
}

/**
 * Valid input, which the cases below spoil field by field. The spaces around the new password show
 * that it is trimmed, as 'new123' is what has to be posted.
 */
const typed = { oldpassword: 'old123', verifycode: '', newpassword: ' new123 ', confirmpassword: 'new123' }

// '12345 ' has six characters as typed but five once trimmed, so it has to fail the minimum of 6.
it.each([
  ['no old password', { oldpassword: ' ' }, '请输入您的原密码'],
  ['no new password', { newpassword: '' }, '请设置一个新密码'],
  ['no confirmation', { confirmpassword: '' }, '请输入确认密码'],
  ['five characters', { newpassword: '12345 ', confirmpassword: '12345' }, '新密码至少6位'],
  ['two passwords', { confirmpassword: 'new124' }, '两次输入的密码不一致'],
])('sends nothing with %s', async (_, fields, message) => {
  const { dialog } = passwordDialog(true)
  Object.assign(dialog.fields, typed, fields)
  await dialog.savePassword()
  expect([ui.toast?.text, vi.mocked(post).mock.calls.length]).toEqual([message, 0])
})

// After the name, a row holds whether a password existed, the uid expected after the delay, and
// the expected calls of navito.
it.each([
  ['a first password keeps the member signed in', false, 7, []],
  ['a changed password signs out', true, 0, [['auth/index', { act: 'login' }, 2]]],
])('%s', async (_, hadPassword, uid, moves) => {
  vi.spyOn(core, 'navito').mockReturnValue(undefined)
  const { dialog, record } = passwordDialog(hadPassword)
  Object.assign(dialog.fields, typed)
  // The second call starts while the first is still running, and must not post again.
  await Promise.all([dialog.savePassword(), dialog.savePassword()])
  expect(post).toHaveBeenCalledOnce()
  expect(vi.mocked(post).mock.calls[0]?.[1]).toMatchObject({ newpassword: 'new123', verifytype: 'pass' })
  expect([record.value.repassport, dialog.fields.newpassword]).toEqual([true, ''])
  // As long as the delay in signOutSoon, so a sign-out that is due has happened by the next line.
  await vi.advanceTimersByTimeAsync(1500)
  expect([core.userinfo.uid, vi.mocked(core.navito).mock.calls]).toEqual([uid, moves])
})

it('turns a switch only when the server agrees', async () => {
  let settings!: ReturnType<typeof useSettings>
  vi.mocked(get).mockResolvedValue({ ...emptyRecord(), userset: { ...core.userset, recommend: true } })
  const app = await openTestPage({ setup: () => (settings = useSettings(), () => null) })
  await flushPromises()
  // Applies to the next post only. The one after it gets the success set in beforeEach.
  vi.mocked(post).mockResolvedValueOnce({ type: 'error', message: '不行' })
  await settings.turn('recommend', false)
  expect(core.userset.recommend).toBe(true)
  await settings.turn('recommend', false)
  // `turn` stores the number that it posts, so switching off gives 0 and not false.
  expect(core.userset.recommend).toBe(0)
  app.unmount()
})
