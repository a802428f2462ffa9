/*
 * Tests the automatic joining with fake timers and mocked server calls. Each test runs the
 * composable in an effect scope of its own, with 73 selected friends and a server whose job keeps
 * running. `answers` maps a route to its reply and is read at the time of the call, so a test can
 * let the job finish by replacing an entry.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope, type EffectScope, ref } from 'vue'
import { core } from '@/core'
import { translateBlocker } from './autoJoinTally'
import { type AutoJoin, useAutoJoin } from './useAutoJoin'

let scope: EffectScope
let auto: AutoJoin
let answers: Record<string, unknown>

const selectedUids = ref<number[]>([])
const inviting = ref<'' | 'invite' | 'auto'>('')
const onJoined = vi.fn()
const get = () => vi.mocked(core.get)

/**
 * Friend 7 is reported as already in the group. The refresh after a job hands exactly this list to
 * `onJoined`.
 */
const willing = { blockers: [], balance: 120, total_cost: 100, preview: { paid_force_join: [1], free_auto_join: [], skipped: { in_group: [7] } } }
const progresses = () => get().mock.calls.filter(([route]) => route === 'friend/recommend_pull_progress').length

beforeEach(() => {
  vi.useFakeTimers()
  onJoined.mockReset()
  inviting.value = ''
  // The uids run from 73 down to 1, so one job takes 73 to 24 and leaves 23 friends.
  selectedUids.value = Array.from({ length: 73 }, (_, index) => 73 - index)
  answers = { 'friend/recommend_preview': willing, 'friend/recommend': { type: 'success', async: 1, batch_key: 'k' }, 'friend/recommend_pull_progress': { state: 'running' } }
  vi.spyOn(core, 'toast').mockReturnValue()
  // The reset also drops the recorded calls, which `progresses` counts.
  vi.spyOn(core, 'get').mockReset().mockImplementation(async route => answers[route] as never)
  vi.spyOn(core, 'post').mockReset().mockImplementation(async route => answers[route] as never)
  scope = effectScope()
  auto = scope.run(() => useAutoJoin({ gid: () => 9, selectedUids, inviting, onJoined }))!
})
afterEach(() => scope.stop())

async function begin() {
  // The tap has to be awaited, because the confirmation does nothing until the preview has
  // produced an offer.
  await auto.handleAutoBtnTap()
  auto.confirmPaidPull()
}

it('adds the first 50 friends, unblocks the page after five seconds and shows the result later', async () => {
  await begin()
  expect(vi.mocked(core.post).mock.calls[0]?.[1]).toMatchObject({ uids: selectedUids.value.slice(0, 50).join() })
  // One millisecond before the page is released. The next step of 221 ms covers that one and the
  // 220 ms before the result opens.
  await vi.advanceTimersByTimeAsync(4999)
  expect([inviting.value, auto.isResultOpen.value]).toEqual(['auto', false])
  await vi.advanceTimersByTimeAsync(221)
  expect([inviting.value, auto.isResultOpen.value, auto.autoFinalized.value]).toEqual(['', true, false])

  answers['friend/recommend_pull_progress'] = { state: 'done', summary: { s: 50, p: 50, c: 100, b: 20, ms: 6100 } }
  await vi.advanceTimersByTimeAsync(2000)
  expect(auto.lines.value).toEqual(['成功进群 50 位（免费 0 · 付费 50）', '消耗流量券 100', '当前流量券余额 20', '还有 23 位未处理，可再点一次「自动进群」', '本次服务端处理耗时 6.1 秒'])
  // `onJoined` was called once, with the list from the preview and not with the uids that were
  // sent.
  expect([auto.isResultOpen.value, auto.balance.value, onJoined.mock.calls]).toEqual([true, 20, [[[7]]]])
})

it('keeps a new confirmation open when the previous job ends', async () => {
  await begin()
  // After 5220 ms the result of the first job is open. The tap closes it, and the end of that job
  // must neither reopen it nor remove the new offer.
  await vi.advanceTimersByTimeAsync(5300)
  await auto.handleAutoBtnTap()
  answers['friend/recommend_pull_progress'] = { state: 'done', summary: { s: 50 } }
  await vi.advanceTimersByTimeAsync(3000)
  expect([auto.offer.value?.uids.length, auto.isResultOpen.value]).toEqual([50, false])
})

it('never shows the price of another selection', async () => {
  const replies: ((reply: unknown) => void)[] = []
  get().mockImplementation(() => new Promise(resolve => replies.push(resolve as never)))
  void auto.handleAutoBtnTap()
  selectedUids.value = [5]
  void auto.handleAutoBtnTap()
  // The second request is answered first. The late reply to the first one, with its cost of 100,
  // must not replace the offer.
  replies[1]!({ ...willing, total_cost: 2 })
  replies[0]!(willing)
  await vi.advanceTimersByTimeAsync(0)
  expect(auto.offer.value).toMatchObject({ uids: [5], cost: 2 })
})

it('offers nothing for friends who are no longer selected', async () => {
  const tap = auto.handleAutoBtnTap()
  // There is no second tap here, so the preview is still the latest one and only the comparison of
  // the selections rejects it.
  selectedUids.value = [5]
  await tap
  expect([auto.offer.value, vi.mocked(core.toast).mock.lastCall]).toEqual([undefined, ['所选好友已变化，请再点一次「自动进群」']])
})

it('stops polling after a time limit and when the page closes', async () => {
  await begin()
  await vi.advanceTimersByTimeAsync(200_000)
  // Seven polls with pauses of 800 ms and 84 with pauses of 2000 ms take 173.6 seconds, so the
  // limit of 91 polls is reached within the 200 seconds.
  expect([progresses(), auto.lines.value[1]]).toEqual([91, '后台仍在处理，请稍后到群成员列表查看结果'])
  await begin()
  scope.stop()
  // Counted after the stop, so any later poll would show up as a difference.
  const before = progresses()
  await vi.advanceTimersByTimeAsync(10_000)
  expect(progresses()).toBe(before)
})

it('shows the required tickets and the balance if there are too few, without a confirmation', async () => {
  answers['friend/recommend_preview'] = { ...willing, blockers: ['balance_insufficient'], required: 120, balance: 30 }
  await auto.handleAutoBtnTap()
  // The message takes `required` (120) rather than `total_cost` (100), and the balance that came
  // with the same reply.
  expect([vi.mocked(core.toast).mock.calls, auto.offer.value]).toEqual([[['流量券余额不足，本次需要 120，当前 30']], undefined])
  expect(translateBlocker('x1', {}, { cost: 0, balance: 0 })).toBe('操作失败，请稍后重试（x1）')
})

it('shows the reason when the server refuses a job', async () => {
  answers['friend/recommend'] = { type: 'error', message: '维护中' }
  await begin()
  // A refusal ends the job at once, so the result needs just the dialog delay and not the five
  // seconds.
  await vi.advanceTimersByTimeAsync(220)
  expect([auto.isResultOpen.value, inviting.value, auto.lines.value]).toEqual([true, '', ['成功进群 0 位', '维护中', '还有 23 位未处理，可再点一次「自动进群」']])
})
