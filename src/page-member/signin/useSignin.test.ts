import { flushPromises } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { core } from '@/core'
import { openTestPage } from '@/platform/testing'
import type { RewardAdPayload } from '@/utils/rewardAd/rewardAd.dto'
import { useSignin } from './useSignin'

const videos = vi.hoisted(() => ({ playRewardAd: vi.fn() }))
vi.mock('@/utils/rewardAd/useRewardAd', () => ({ useRewardAd: () => ({ ...videos, playing: { value: false }, prepare: async () => {} }) }))

it('shows what a video has brought, whatever the count of the day, but for a late verdict', async () => {
  vi.spyOn(core, 'get').mockResolvedValue({ type: 'success', data: { balance: 50, ad: { daily_count: 10, today_watched: 9, reward_adpids: ['1'] } } })
  let page!: ReturnType<typeof useSignin>
  await openTestPage({ setup: () => (page = useSignin(), () => undefined) })
  await flushPromises()
  const shown = () => [page.data.value?.balance, page.data.value?.ad.today_watched]

  const verdicts: ((payload: RewardAdPayload) => Promise<void>)[] = []
  videos.playRewardAd.mockImplementation(() => new Promise(resolve => verdicts.push(async (payload) => {
    resolve({ granted: true, message: '', payload })
    await flushPromises()
  })))
  for (let video = 0; video < 3; video++)
    void page.watchAd()
  await verdicts[0]!({ balance: 75 })
  expect(shown()).toEqual([75, 9])
  // The next day has begun.
  await verdicts[2]!({ balance: 125, today_watched: 1 })
  await verdicts[1]!({ balance: 100, today_watched: 10 })
  expect(shown()).toEqual([125, 1])
})
