import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { core } from '@/core'
import { CallFailed } from '@/core/callFailed'
import { AdvertFailed } from '@/platform/adverts'
import { shell } from '@/platform/shell'
import { storage } from '@/platform/storage'
import { useRewardAd } from './useRewardAd'

vi.mock('@/platform/shell', () => {
  const adverts = { load: vi.fn(), show: vi.fn() }
  return { shell: () => ({ adverts }) }
})

const adverts = vi.mocked(shell().adverts!)
const post = vi.fn()
const toast = vi.fn()

beforeEach(() => {
  vi.spyOn(core, 'post').mockImplementation(post)
  vi.spyOn(core, 'toast').mockImplementation(toast)
  adverts.load.mockReset().mockResolvedValue(undefined)
  adverts.show.mockReset().mockResolvedValue({ isEnded: true })
  post.mockReset().mockResolvedValue({ data: { reward: 25 } })
  toast.mockReset()
})
afterEach(() => storage.remove('signin_device_id'))

it('alternates between the advert units, preloads the next one and identifies each attempt', async () => {
  const { playRewardAd, prepare } = useRewardAd('signin')
  await prepare(['a', 'b'])
  for (let play = 0; play < 3; play++)
    expect(await playRewardAd(['a', 'b'])).toEqual({ granted: true, message: '', payload: { reward: 25 } })
  expect(adverts.show.mock.calls.map(([unit]) => unit)).toEqual(['a', 'b', 'a'])
  expect(adverts.load.mock.calls.map(([unit]) => unit)).toEqual(['a', 'b', 'a', 'b'])
  const sent = post.mock.calls.map(([, data]) => data as { nonce: string, device_id: string })
  expect(new Set(sent.map(({ nonce }) => nonce)).size).toBe(3)
  expect(new Set(sent.map(({ device_id }) => device_id)).size).toBe(1)
})

it('shows why there is no reward, and doesn\'t request one', async () => {
  const { playRewardAd, playing } = useRewardAd('signin')
  adverts.show.mockResolvedValueOnce({ isEnded: false })
  expect(await playRewardAd(['c'])).toBeUndefined()
  adverts.show.mockRejectedValueOnce(new AdvertFailed(-5005, '暂无广告'))
  await playRewardAd(['c'])
  await playRewardAd([])
  await playRewardAd([' '])
  expect(toast.mock.calls.flat()).toEqual(['请完整观看广告才能获得奖励', '激励视频加载失败（-5005）：暂无广告', '后台未配置激励视频广告位', '激励视频广告位无效'])
  expect(post).not.toHaveBeenCalled()
  expect(playing.value).toBe(false)
})

it('allows the next video while the server is still settling the last one', async () => {
  const { playRewardAd, playing } = useRewardAd('provider')
  let answer!: (reply: unknown) => void
  post.mockReturnValueOnce(new Promise(resolve => answer = resolve))
  const first = playRewardAd(['d'])
  await vi.waitFor(() => expect(post).toHaveBeenCalledTimes(1))
  await vi.waitFor(() => expect(playing.value).toBe(false))

  let close!: (end: { isEnded: boolean }) => void
  adverts.show.mockReturnValueOnce(new Promise(resolve => close = resolve))
  const second = playRewardAd(['d'])
  expect(await playRewardAd(['d'])).toBeUndefined()
  answer({ type: 'error', message: '休息一下', data: { rest_remaining_seconds: 9 } })
  expect(await first).toEqual({ granted: false, message: '休息一下', payload: { rest_remaining_seconds: 9 } })
  expect(playing.value).toBe(true)

  post.mockRejectedValueOnce(new CallFailed('network'))
  close({ isEnded: true })
  expect(await second).toBeUndefined()
  expect(toast).toHaveBeenCalledExactlyOnceWith('结算请求失败，请稍后重试')
  expect(adverts.show).toHaveBeenCalledTimes(2)
})

it('asks again for the reward of a video whose settlement was lost, instead of playing another one', async () => {
  const nonces = () => post.mock.calls.map(([, { nonce }]) => nonce as string)
  post.mockRejectedValueOnce(new CallFailed('network'))
  expect(await useRewardAd('signin').playRewardAd(['e'])).toBeUndefined()
  // The member may have left the page meanwhile.
  const { playRewardAd } = useRewardAd('signin')
  expect(await playRewardAd(['e'])).toMatchObject({ granted: true })
  await playRewardAd(['e'])
  expect(adverts.show).toHaveBeenCalledTimes(2)
  expect(nonces().map(nonce => nonces().indexOf(nonce))).toEqual([0, 0, 2])
})
