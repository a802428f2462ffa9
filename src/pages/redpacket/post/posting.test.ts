import { flushPromises } from '@vue/test-utils'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { core } from '@/core'
import { CallFailed } from '@/core/callFailed'
import { on } from '@/platform/events'
import { openTestPage } from '@/platform/testing'
import { useForm } from './useForm'
import { usePosting } from './usePosting'

const reply = {
  title: '发红包',
  member: { uid: 0, avatar: '', nickname: '' },
  group: { id: 9, members: 5, pic: 'p', name: '爬山' },
  rankpack: true,
  maxcounts: 100,
  curcounts: 0,
  shownum: 0,
  fudai_enabled: true,
}
const toasts = () => vi.mocked(core.toast)
const post = () => vi.mocked(core.post)

let page: ReturnType<typeof useForm> & ReturnType<typeof usePosting>
let close = () => {}

async function open(query: object = { cid: 9, type: 'group', fp: 'dialog' }) {
  const opened = await openTestPage({
    setup() {
      const form = useForm()
      page = { ...form, ...usePosting(form) }
      return () => null
    },
  }, { ...query })
  close = () => opened.unmount()
  await flushPromises()
}

beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(core, 'toast').mockReturnValue(undefined)
  vi.spyOn(core, 'get').mockResolvedValue(reply)
  vi.spyOn(core, 'post').mockResolvedValue({ type: 'success', message: { tid: '77', message: '创建成功' } })
})
afterEach(() => {
  close()
  vi.useRealTimers()
})

it('creates one order for two taps, updates the conversation list once, and opens the same order again', async () => {
  await open()
  const posts: unknown[] = []
  const stop = on('DialogPost', event => posts.push(event))
  Object.assign(page.form, { amount: '12.5', counts: '3' })
  page.doPostRedpacket()
  page.doPostRedpacket()
  await flushPromises()
  page.doPostRedpacket()
  await vi.advanceTimersByTimeAsync(6000)
  const navito = vi.spyOn(core, 'navito').mockReturnValue(undefined)
  page.doPostRedpacket()
  stop()
  expect(post().mock.calls.map(([, body]) => body)).toEqual([expect.objectContaining({ amount: 12.5, counts: 3, gid: 9, remark: '恭喜发财，大吉大利' })])
  expect(posts).toEqual([expect.objectContaining({ cid: 9, type: 'group', title: '爬山', spct: '【Orvane红包】"恭喜发财，大吉大利"', redpacketUnclaimed: true })])
  expect(toasts().mock.calls.map(([text, redirect]) => [text, redirect])).toEqual([['创建成功', 'credit/pay?tid=77&fp=dialog&tp=dialog'], ['支付页面未打开，可点击继续支付', undefined]])
  expect(navito).toHaveBeenCalledWith('credit/pay?tid=77&fp=dialog&tp=dialog', {}, 1)
})

it('allows a retry if the result of the request is unknown', async () => {
  await open()
  post().mockRejectedValue(new CallFailed('network'))
  Object.assign(page.form, { amount: '1', counts: '1' })
  page.doPostRedpacket()
  await flushPromises()
  expect(core.toast).toHaveBeenLastCalledWith('网络异常，未能确认订单，请稍后重试')
  expect(page.posting.value).toBe(false)
})

it.each([
  ['红包', { amount: 'abc', counts: '1' }, '请输入正确的红包金额'],
  ['红包', { amount: '5', counts: '120' }, '红包数量过多'],
  ['福袋', { amount: '5', counts: '' }, '请输入正确的福袋个数'],
  ['福袋', { amount: '0.001', counts: '1' }, '请输入正确的福袋个数（最多两位小数）'],
  ['福袋', { amount: '0.05', counts: '10' }, '福袋总数不能少于红包个数×0.01'],
  ['福袋', { amount: '0.1', counts: '10' }, ''],
  ['福袋', { amount: '0.1', counts: '', touid: 3 }, ''],
])('a %s of %o: %s', async (kind, entries, error) => {
  await open()
  Object.assign(page.form, entries)
  if (kind === '红包')
    page.doPostRedpacket()
  else
    page.doPostFudai()
  expect(core.post).toHaveBeenCalledTimes(error ? 0 : 1)
  if (error)
    expect(core.toast).toHaveBeenCalledWith(error)
  else
    expect(post().mock.calls[0]![1]).toMatchObject({ amount: 0.1, asset: 'netpoints' })
})

it('picks a random amount from the options of a task, and locks the field', async () => {
  vi.mocked(core.get).mockResolvedValue({ ...reply, member: { uid: 4, avatar: '', nickname: 'Li' }, random_amount_options: [5, 10, 20] })
  await open({ cid: 4, task_id: 1, task_type: 2, fp: 'recommend', success_to: 'x' })
  expect(page.isTask.value).toBe(true)
  expect(['5', '10', '20']).toContain(page.form.amount)
  expect(page.locked.amount).toBe(true)
})

it('stops waiting for a slow form, and ignores a reply that arrives later', async () => {
  let answer = (_: unknown) => {}
  vi.mocked(core.get).mockReturnValueOnce(new Promise(resolve => answer = resolve))
  await open()
  await vi.advanceTimersByTimeAsync(15_000)
  expect(page.loadError.value).toBe('网络响应较慢，请重新加载')
  answer({ ...reply, title: '旧的' })
  await page.load()
  expect([page.loadError.value, page.data.value?.title]).toEqual(['', '发红包'])
})
