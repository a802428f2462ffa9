/*
 * Tests `useSignin` on a test page, with spies on the calls of `core` and a mocked video player.
 * The first test settles overlapping videos out of order, the second loses the answers to the
 * signing request and checks when the member is asked again.
 */
import { enableAutoUnmount, flushPromises } from '@vue/test-utils'
import { afterEach, expect, it, vi } from 'vitest'
import { core } from '@/core'
import { CallFailed } from '@/core/callFailed'
import { openTestPage } from '@/platform/testing'
import type { RewardAdPayload } from '@/utils/rewardAd/rewardAd.dto'
import { useSignin } from './useSignin'

enableAutoUnmount(afterEach)

/**
 * `vi.mock` is moved above the imports, so the function that its factory uses has to be hoisted as
 * well.
 */
const videos = vi.hoisted(() => ({ playRewardAd: vi.fn() }))
vi.mock('@/utils/rewardAd/useRewardAd', () => ({ useRewardAd: () => ({ ...videos, playing: { value: false }, prepare: async () => {} }) }))

it('shows the reward of each video, but ignores the figures of a late result', async () => {
  vi.spyOn(core, 'get').mockResolvedValue({ type: 'success', data: { balance: 50, ad: { daily_count: 10, today_watched: 9, reward_adpids: ['1'] } } })
  let page!: ReturnType<typeof useSignin>
  await openTestPage({ setup: () => (page = useSignin(), () => undefined) })
  await flushPromises()
  const shown = () => [page.data.value?.balance, page.data.value?.ad.today_watched]

  const results: ((payload: RewardAdPayload) => Promise<void>)[] = []
  videos.playRewardAd.mockImplementation(() => new Promise(resolve => results.push(async (payload) => {
    resolve({ granted: true, message: '', payload })
    await flushPromises()
  })))
  // None is awaited, and the mocked `playing` stays false, so three results are pending at once.
  for (let video = 0; video < 3; video++)
    void page.watchAd()
  // This payload has no count, so the 9 from the loaded page stays.
  await results[0]!({ balance: 75 })
  expect(shown()).toEqual([75, 9])
  // A new day has started, so the count is lower.
  await results[2]!({ balance: 125, today_watched: 1 })
  // The second video ends after the third, so neither its balance of 100 nor its count of 10 may
  // show.
  await results[1]!({ balance: 100, today_watched: 10 })
  expect(shown()).toEqual([125, 1])
})

it('asks about the contract again only if the server has none after a lost answer', async () => {
  const page = (signed: boolean) => ({ type: 'success', data: { ad: { daily_count: 10, reward_adpids: ['1'] }, auto_place_sign: { available: true, signed } } })
  const load = vi.spyOn(core, 'get').mockResolvedValue(page(false))
  const confirm = vi.spyOn(core, 'confirm').mockResolvedValue(true)
  vi.spyOn(core, 'post').mockRejectedValue(new CallFailed('timeout'))
  const toast = vi.spyOn(core, 'toast').mockReturnValue(undefined)
  // Without a result `doWatchAd` ends silently, so the last toast is the one about the contract.
  videos.playRewardAd.mockResolvedValue(undefined)
  let signin!: ReturnType<typeof useSignin>
  await openTestPage({ setup: () => (signin = useSignin(), () => undefined) })
  await flushPromises()

  // Signing fails, and so does the reload that should clear it up: the contract stays unclear
  // until the next tap.
  load.mockRejectedValueOnce(new CallFailed('network'))
  await signin.watchAd()
  expect(toast).toHaveBeenLastCalledWith('网络异常，请稍后重试')
  await signin.watchAd()
  expect(confirm).toHaveBeenCalledTimes(2)
  // The signing call still fails, but the reload after it now reports a signed contract, which
  // counts as success.
  load.mockResolvedValue(page(true))
  await signin.watchAd()
  expect([confirm.mock.calls.length, toast.mock.lastCall?.[0]]).toEqual([3, '自动签约成功'])
  await signin.watchAd()
  expect(confirm).toHaveBeenCalledTimes(3)
})
