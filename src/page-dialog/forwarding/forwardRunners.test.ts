/*
 * Checks that forwarding and recalling chat messages sort replies into `ok` and `fail`, with the
 * request functions mocked. Each test sets the mock's behaviour first, then runs the batch and
 * reads the groups or the recorded request bodies. Ids of unanswered requests stay in a map of the
 * tested module, so they outlive a single call and carry over between tests.
 */
import { expect, it, vi } from 'vitest'
import { CallFailed } from '@/core/callFailed'
import { get, post } from '@/core/requests'
import { multiCancelChat, multiForwardChat } from './forwardRunners'

vi.mock('@/core/requests', () => ({ ask: vi.fn(), get: vi.fn(), post: vi.fn(), request: vi.fn(), serve: vi.fn() }))

const target = (cid: number) => ({ cid, type: 'normal' as const, name: `M${cid}`, avatar: '' })

it('reports success and failure for each target, and retries a lost request with the same id', async () => {
  const requested: Record<string, unknown>[] = []
  vi.mocked(post).mockImplementation(async (_, data = {}) => {
    requested.push(data)
    // Target 1 may answer after target 3, yet `ok` has to list them in the order of the targets.
    if (data.cid === 1)
      await new Promise(resolve => setTimeout(resolve, 5))
    if (data.cid === 2)
      return { type: 'error', message: '您已屏蔽对方' }
    // The current request is already in `requested`, so only the first one for target 3 is lost.
    if (data.cid === 3 && requested.filter(({ cid }) => cid === 3).length === 1)
      throw new CallFailed('network')
    return { type: 'success', message: '已转发' }
  })
  const { ok, fail } = await multiForwardChat({ mids: [7, 9], targets: [1, 2, 3].map(target), mode: 'merge', comment: '' })
  expect(ok.map(({ target }) => target.cid)).toEqual([1, 3])
  expect(fail).toMatchObject([{ target: { cid: 2 }, message: '您已屏蔽对方' }])
  const ids = (cid: number) => requested.filter(data => data.cid === cid).map(data => data.request_id)
  // A refusal is an answer, so target 2 gets one request; target 3 gets two that share one id.
  expect([ids(1).length, ids(2).length, ids(3).length, new Set(ids(3)).size]).toEqual([1, 1, 2, 1])
  expect(ids(1)[0]).toMatch(/^[\da-f]{8}(?:-[\da-f]{4}){3}-[\da-f]{12}$/)
})

it('keeps the request id until the server has replied, also when the member tries again', async () => {
  const ids: unknown[] = []
  let isOnline = false
  vi.mocked(post).mockImplementation(async (_, data = {}) => {
    ids.push(data.request_id)
    if (!isOnline)
      throw new CallFailed('network')
    return { type: 'success', message: '已转发' }
  })
  const forward = () => multiForwardChat({ mids: [7], targets: [target(1)], mode: 'each', comment: '' })
  expect((await forward()).fail).toHaveLength(1)
  isOnline = true
  expect((await forward()).ok).toHaveLength(1)
  await forward()
  // The first call fails twice and the second succeeds, which makes three requests with one id.
  // That success drops the id, so the third call draws a new one.
  expect(new Set(ids.slice(0, 3)).size).toBe(1)
  expect(ids[3]).not.toBe(ids[0])
})

it('stops when the session has ended', async () => {
  vi.mocked(post).mockRejectedValue(new CallFailed('session'))
  await expect(multiForwardChat({ mids: [7], targets: [target(1)], mode: 'each', comment: '' })).rejects.toThrow(CallFailed)
})

it('counts a message that no longer exists as deleted', async () => {
  // Both replies are errors; only the exact text for message 1 counts as deleted.
  vi.mocked(get).mockImplementation(async (_, { mid } = {}) => mid === 1 ? { type: 'error', message: '找不到该消息' } : { type: 'error', message: 'no' })
  expect(await multiCancelChat([1, 2], {})).toMatchObject({ ok: [{ mid: 1 }], fail: [{ mid: 2 }] })
})
