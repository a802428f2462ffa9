import { flushPromises } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { core } from '@/core'
import { openTestPage } from '@/platform/testing'
import type { RewardAdPayload } from '@/utils/rewardAd/rewardAd.dto'
import { useSignin } from './useSignin'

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
  for (let video = 0; video < 3; video++)
    void page.watchAd()
  await results[0]!({ balance: 75 })
  expect(shown()).toEqual([75, 9])
  // A new day has started, so the count is lower.
  await results[2]!({ balance: 125, today_watched: 1 })
  await results[1]!({ balance: 100, today_watched: 10 })
  expect(shown()).toEqual([125, 1])
})
