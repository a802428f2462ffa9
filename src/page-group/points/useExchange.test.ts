/*
 * Plays through an exchange whose answer gets lost, with only the HTTP layer mocked. The points
 * log is the `done` callback, so its request falls between the two attempts and must not change
 * the id of the second.
 */
import { flushPromises } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { core } from '@/core'
import { request } from '@/platform/http'
import { useExchange } from './useExchange'
import { usePointsLog } from './usePointsLog'

vi.mock('@/platform/http', () => ({ request: vi.fn(), uploadFile: vi.fn() }))

it('repeats an unanswered exchange with the same id, although the points are loaded in between', async () => {
  const sent: unknown[][] = []
  vi.mocked(request).mockImplementation(async ({ url, data = {} }) => {
    // `push` returns the new length, so only the first request, the exchange, is rejected.
    const isLost = sent.push([/r=group\.(\w+)/.exec(url)?.[1], data.requestid]) === 1
    return isLost ? Promise.reject(new Error('lost')) : { status: 200, headers: new Headers(), data: { type: 'success', list: [] } }
  })
  vi.spyOn(core, 'confirm').mockResolvedValue(true)
  const { refresh } = usePointsLog(20, () => ({ uid: 1, cid: 2 }))
  // Without rules the rate and the cost are 0, so 0 points are enough to submit.
  const { submit } = useExchange({ gid: () => 2, rules: () => undefined, points: () => 0, done: refresh })
  await submit().catch(() => {})
  await flushPromises()
  await submit()
  const [exchange, , repetition] = sent
  expect(sent.map(([route]) => route)).toEqual(['pointsexchange', 'memberpointslog', 'pointsexchange', 'memberpointslog'])
  expect(repetition).toEqual(exchange)
})
