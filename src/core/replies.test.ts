/*
 * Checks what a message leads to: a toast, a delayed redirect, the login prompt or a question. A
 * test puts a page on top with `onPage`, lets it speak, may switch the page, and then runs the
 * fake timers to the end of the message. Whether a redirect is followed depends on the id of the
 * page on top still being that of the page that spoke.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { onceOnTop, topPage } from '@/platform/pages'
import { isLeaving } from '@/platform/pages/leaving'
import { storage } from '@/platform/storage'
import { hideToast, ui } from '@/platform/ui'
import { presentLoginConfirmModal } from './loginPrompt'
import { back, navito } from './navigation'
import { confirm, report, toast } from './replies'
import { rememberOrigin } from './requestOrigin'

// The rest of the module stays real, so `leaveLater` and `cancelLeaving` keep their effect.
// `onceOnTop` runs nothing by itself: a test takes the waiting task from its last call and runs
// it.
vi.mock('@/platform/pages', async original => ({ ...await original(), topPage: vi.fn(), onceOnTop: vi.fn() }))
vi.mock('./loginPrompt', () => ({ presentLoginConfirmModal: vi.fn(), presentAccountBanPopup: vi.fn() }))
// `navito` gives undefined here, so `follow` skips the `back` that it keeps for a next page that
// couldn't be opened.
vi.mock('./navigation', () => ({ back: vi.fn(), navito: vi.fn(), page: (path: string, query: object) => `/${path}?${new URLSearchParams({ ...query })}` }))

const onPage = (id: number, path = 'page-group/detail', query = {}) =>
  vi.mocked(topPage).mockReturnValue({ id, path, query, title: '', barColor: '', barTextColor: '', settings: { path } })

beforeEach(() => {
  vi.useFakeTimers()
  vi.clearAllMocks()
  hideToast()
  onPage(1)
})
afterEach(() => { vi.useRealTimers() })

it.each([
  [10, 1200],
  [11, 2500],
  [30, 2500],
  [31, 5000],
])('shows a text of %i characters for %i ms', (length, duration) => {
  toast('字'.repeat(length))
  expect(ui.toast?.duration).toBe(duration)
})

it('shows the icon beside short texts only', () => {
  toast('七'.repeat(7), '', 'success')
  expect(ui.toast?.icon).toBe('success')
  toast('八'.repeat(8), '', 'success')
  expect(ui.toast?.icon).toBe('none')
})

it('goes back after the message, unless the member has left the page', () => {
  report(null)
  expect(ui.toast?.text).toBe('敬请期待')
  vi.advanceTimersByTime(1199)
  expect(back).not.toHaveBeenCalled()
  vi.advanceTimersByTime(1)
  expect(back).toHaveBeenCalledTimes(1)

  // With `backWhenEmpty`, the empty redirect becomes "back". Page 2 is on top when the time is up,
  // so `follow` drops it and the count stays at 1.
  report({ message: '没有', type: 'error', redirect: '' }, true)
  onPage(2)
  vi.runAllTimers()
  expect(back).toHaveBeenCalledTimes(1)
})

it('locks a page until its message leads elsewhere, but not after a refusal, and leaves it only once', () => {
  toast('即将进入支付...', 'credit/pay?tid=1')
  // Replaces the waiting redirect of the first toast: after the timers, only `tid=2` is opened.
  toast('即将进入支付...', 'credit/pay?tid=2')
  expect([isLeaving(1), isLeaving(2)]).toEqual([true, false])
  vi.runAllTimers()
  expect(vi.mocked(navito).mock.calls).toEqual([['credit/pay?tid=2', {}, 1]])
  // The link may have opened something that leaves the page in its place.
  expect(isLeaving(1)).toBe(false)

  toast('该订单已支付', 'back', 'error')
  expect(isLeaving(1)).toBe(false)
  // Followed at once, and `follow` first cancels what page 1 still had waiting, so the "back" of
  // the refusal above never runs.
  toast('', 'home', 'redirect')
  vi.runAllTimers()
  expect(back).not.toHaveBeenCalled()
})

it.each([
  ['shows a refusal to read data only when the page of the request is on top again', true, undefined],
  ['shows a refused change at once, and stays', false, '没有'],
])('after another page was opened, report %s', (_, isReadOnly, text) => {
  const refusal = { message: '没有', type: 'error', redirect: '' }
  rememberOrigin(refusal, { page: 1, isReadOnly })
  onPage(2)
  report(refusal, true)
  expect(ui.toast?.text).toBe(text)
  vi.runAllTimers()
  expect(back).not.toHaveBeenCalled()

  // The page of the request is on top again; its waiting task runs.
  onPage(1)
  // A refused change has left no waiting task, so the optional chain ends before the call.
  vi.mocked(onceOnTop).mock.lastCall?.[1]()
  vi.runAllTimers()
  expect(back).toHaveBeenCalledTimes(isReadOnly ? 1 : 0)
})

it('follows redirects at once, or after the message', () => {
  report('{"type":"redirect","url":"member/index"}')
  expect(navito).toHaveBeenLastCalledWith('member/index', {}, 1)
  toast('好', 'home', 'redirect')
  expect(navito).toHaveBeenLastCalledWith('index/index', {}, 2)
  expect(ui.toast).toBeUndefined()
  report({ message: '好', type: 'success', redirect: 'group/list' })
  // Still the two calls from above: this redirect waits until its message has been read.
  expect(navito).toHaveBeenCalledTimes(2)
  vi.runAllTimers()
  expect(navito).toHaveBeenLastCalledWith('group/list', {}, 1)
})

it('leaves a page that the member has gone to, and leads on when they come back', () => {
  // The type matters: after leaving the page, only a success hands its redirect to `onceOnTop`.
  toast('创建成功', 'dialog/index?cid=5', 'success')
  onPage(2)
  vi.runAllTimers()
  expect(navito).not.toHaveBeenCalled()
  onPage(1)
  vi.mocked(onceOnTop).mock.lastCall?.[1]()
  expect(navito).toHaveBeenLastCalledWith('dialog/index?cid=5', {}, 1)
})

// The text "null" shows nothing, unlike a real null, which `report` turns into a message of its
// own.
it.each(['null', '5', 'text', 5, undefined, []])('ignores %j', (reply) => {
  expect(report(reply)).toBe(false)
  expect(ui.toast).toBeUndefined()
})

it('opens the login prompt, which leads back to the page', () => {
  onPage(1, 'page-group/detail', { gid: '5', fromuid: '3' })
  toast('', 'login')
  const rd = encodeURIComponent('/page-group/detail?gid=5&fromuid=3')
  expect(presentLoginConfirmModal).toHaveBeenLastCalledWith(expect.objectContaining({ title: '请先登录', authNav: { act: 'login', rd } }))
  expect([storage.get('redirect_group_id'), storage.get('redirect_fromuid')]).toEqual(['5', '3'])
  expect(ui.toast).toBeUndefined()
})

it('asks nothing on the page that the member has gone to, but tells a notice there', async () => {
  onPage(2)
  // Makes page 1 the speaking page while page 2 is on top, so `isLate` holds for the questions
  // that follow.
  rememberOrigin({}, { page: 1, isReadOnly: false })
  expect([await confirm('是否前往充值？'), ui.modal]).toEqual([false, undefined])
  // Without a cancel button it is a notice, which skips the check for lateness.
  void confirm('没有收到结果', undefined, { showCancel: false })
  expect(ui.modal?.content).toBe('没有收到结果')
  ui.modal?.settle({ confirmed: true, text: '' })
  vi.runAllTimers()
})

it('opens the login prompt for a question about signing in, unless the caller wants the answer', async () => {
  expect(await confirm('检测到邀请参数，请先登录后继续。')).toBe(false)
  expect(presentLoginConfirmModal).toHaveBeenCalledTimes(1)
  // `ask` keeps the question a modal, though its text would open the login prompt; the cancel
  // button then refuses.
  const answer = confirm('请先登录', undefined, { ask: true })
  expect(ui.modal?.cancelText).toBe('拒绝')
  ui.modal?.settle({ confirmed: true, text: '' })
  expect(await answer).toBe(true)
})
