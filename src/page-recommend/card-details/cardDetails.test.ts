/*
 * Tests the task detail, the lucky bag and the submission on one page, as they work on the same
 * state from `useTaskDetail`. `core.get` is mocked to answer by route and reads `taskInfo` at each
 * call, so a test changes what the next load brings by replacing that object. The timers are fake,
 * so delays pass only as far as a test advances them.
 */
import { flushPromises } from '@vue/test-utils'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { core } from '@/core'
import { CallFailed } from '@/core/callFailed'
import { goBack, openPage, registerPages } from '@/platform/pages'
import { openTestPage } from '@/platform/testing'
import { useLuckyBag } from './useLuckyBag'
import { useSubmit } from './useSubmit'
import { useTaskDetail } from './useTaskDetail'

const path = 'page-recommend/card-details'
const query = { uid: 5, task_id: 4, task_type: 1 }

let detail: ReturnType<typeof useTaskDetail>
let bag: ReturnType<typeof useLuckyBag>
let close = () => {}
let taskInfo: object
const get = () => vi.mocked(core.get)
/**
 * Counts the requests that reach the route, so a call of `submit` that stops at its own checks
 * isn't included.
 */
const submissions = () => get().mock.calls.filter(([route]) => route === 'recommend/submitTask').length

async function open(given: object) {
  const component = {
    setup() {
      detail = useTaskDetail()
      bag = useLuckyBag(detail)
      useSubmit(detail)
      return () => null
    },
  }
  const opened = await openTestPage(component, { ...given }, { path })
  // Registers a second page besides the tested one, so that a test can leave and return, which
  // hides and shows the tested page.
  registerPages([{ path }, { path: 'pages/other/index' }], { [`/src/${path}.vue`]: async () => ({ default: component }), '/src/pages/other/index.vue': async () => ({ default: { render: () => null } }) }, { home: path, defaultTitle: '' })
  close = () => opened.unmount()
  await flushPromises()
}

beforeEach(() => {
  vi.useFakeTimers()
  taskInfo = { task_type: 1, task_status: 0, step3_done: 0 }
  vi.spyOn(core, 'toast').mockReturnValue(undefined)
  // Routes other than the detail succeed without a message or a redirect, so a submission falls
  // back to its default text and target.
  vi.spyOn(core, 'get').mockImplementation(async route => (route === 'recommend/taskDetail' ? { type: 'success', data: { userInfo: { uid: 5, accept_private: '1' }, taskInfo } } : { type: 'success' }) as never)
})
afterEach(() => {
  close()
  vi.useRealTimers()
})

/**
 * The 50 ms let the return happen, yet stay below the 200 ms that the automatic submission waits.
 */
async function openOtherPageAndReturn() {
  await openPage('/pages/other/index')
  await flushPromises()
  void goBack(1)
  await vi.advanceTimersByTimeAsync(50)
}

// The first load says that step 3 isn't done, so a second passes without a submission. The reload
// after the return finds it done and submits. One more load must not submit again.
it('submits automatically once the payment is confirmed, and only once', async () => {
  await open({ ...query, auto_submit: 1 })
  await vi.advanceTimersByTimeAsync(1000)
  expect(submissions()).toBe(0)
  taskInfo = { ...taskInfo, step3_done: '1' }
  await openOtherPageAndReturn()
  await vi.advanceTimersByTimeAsync(1000)
  await detail.load()
  await vi.advanceTimersByTimeAsync(1000)
  expect(submissions()).toBe(1)
  expect(core.toast).toHaveBeenLastCalledWith('提交成功', 'recommend/index', 'success')
})

// Each case breaks one condition: the first page isn't told to submit, and in the second the
// status 3 already counts as submitted.
it.each([
  ['a page opened without auto_submit', {}, { step3_done: 1 }],
  ['a task that is already submitted', { auto_submit: 1 }, { step3_done: 1, task_status: '3' }],
])('submits nothing automatically for %s', async (_, extra, info) => {
  taskInfo = { ...taskInfo, ...info }
  await open({ ...query, ...extra })
  await vi.advanceTimersByTimeAsync(1000)
  expect(submissions()).toBe(0)
})

// The second load aborts the first, but the mock doesn't react to the signal, so the late reply
// does arrive. Its nickname must still not reach the card.
it('ignores the reply to an outdated request, and shows why a request failed', async () => {
  await open(query)
  let late = (_: unknown) => {}
  get().mockReturnValueOnce(new Promise(resolve => late = resolve))
  const first = detail.load()
  await detail.load()
  late({ type: 'success', data: { userInfo: { nickname: '旧的' } } })
  await first
  expect(detail.card.value.nickname).toBe('')
  get().mockRejectedValueOnce(new CallFailed('network'))
  await detail.load()
  expect([detail.loading.value, detail.loadError.value]).toEqual([false, '网络异常，点击重新加载'])
})

// The expected address is encoded as a whole and ends in auto_submit=1, which makes the page
// opened after the payment submit by itself. `core.page` is only watched, not replaced, so real
// addresses are compared.
it('passes on the address to return to after the lucky bag', async () => {
  await open(query)
  expect(bag.canSend.value).toBe(true)
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const page = vi.spyOn(core, 'page')
  await bag.send()
  expect(page).toHaveBeenLastCalledWith('redpacket/post', expect.objectContaining({
    cid: 5,
    fp: 'recommend',
    success_to: '%2Fpage-recommend%2Fcard-details%3Fuid%3D5%26task_id%3D4%26task_type%3D1%26auto_submit%3D1',
  }))
  // There is no such page here.
  expect(core.toast).toHaveBeenLastCalledWith('页面打开失败，请重试')
  expect(bag.opening.value).toBe(false)
})
