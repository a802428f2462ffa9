/*
 * Checks sending one message to many friends: the order, the counting, the retries and the stop
 * after a change of account. `core.post` is mocked per friend through `cid`, so each number stands
 * for one kind of failure.
 */
import { expect, it, vi } from 'vitest'
import { core } from '@/core'
import { CallFailed } from '@/core/callFailed'
import { on } from '@/platform/events'
import { sendToAll } from './sendToAll'

// Friend 2 gets the text but not the picture, friend 3 the picture but not the text. Both count as
// missed, and a failed text doesn't keep the picture from being sent.
it('sends everything to one friend after the other, and counts those who have received all of it', async () => {
  const post = vi.spyOn(core, 'post').mockImplementation(async (_, data) => {
    if (data?.cid === 2 && data.highmode === 4)
      return { type: 'error', message: '不行' }
    if (data?.cid === 3 && data.highmode === 0)
      throw new CallFailed('timeout')
    return { status: 1, message: { dialogname: `friend ${data?.cid}`, dialogcover: 'x.png' } }
  })
  const previews: string[] = []
  const stop = on('DialogPost', ({ cid, spct, title }) => previews.push(`${cid} ${spct} ${title}`))
  const progress = vi.fn()

  expect(await sendToAll([1, 2, 3], { text: 'a  <b>\nc', picture: 'p.png' }, progress)).toEqual({ reached: 1, missed: 2, reasons: ['不行', '网络或接口无响应'] })
  stop()
  expect(post.mock.calls.map(([, data]) => [data?.cid, data?.message])).toEqual([1, 2, 3].flatMap(cid => [[cid, 'a &nbsp;&lt;b&gt;<br>c'], [cid, 'p.png']]))
  // Only delivered messages are announced, with the text as it was typed and not in the escaped
  // form that was posted.
  expect(previews).toEqual(['1 a  <b>\nc friend 1', '1 [图片] friend 1', '2 a  <b>\nc friend 2', '3 [图片] friend 3'])
  expect(progress.mock.calls.flat()).toEqual([1, 2, 3])
})

it('retries an unanswered message only if the server lacks it, and retries less while the network is down', async () => {
  vi.useFakeTimers()
  let lost = 2
  // Has the member's own uid, the same text and the present time, so it can pass for the message
  // whose answer was lost.
  const arrived = { id: 1, uid: core.userinfo.uid, highmode: 0, message: 'a', addtime: Date.now() / 1000 }
  vi.spyOn(core, 'get').mockImplementation(async (_, { cid } = {}) => ({ firstid: 0, messages: cid === 5 ? [arrived] : [] }))
  const post = vi.spyOn(core, 'post').mockReset().mockImplementation(async (_, { cid } = {}) => {
    // Friend 1 fails twice and then succeeds, 4 succeeds at once, the others always fail.
    if (cid === 1 ? lost-- > 0 : cid !== 4)
      throw new CallFailed('network')
    return { status: 1 }
  })
  const sending = sendToAll([1, 2, 3, 4, 5], { text: 'a' }, () => {})
  await vi.runAllTimersAsync()
  vi.useRealTimers()
  expect(await sending).toMatchObject({ reached: 3, missed: 2 })
  const requested = [1, 2, 3, 4, 5].map(cid => post.mock.calls.filter(([, data]) => data?.cid === cid).map(([,, options]) => options?.requestid))
  // Friend 2 uses up five requests, after which 3 gets a single one. Friend 5 needs no second,
  // since the history has the message. Repetitions to a friend share one id.
  expect(requested.map(ids => [ids.length, new Set(ids).size])).toEqual([[3, 1], [5, 1], [1, 1], [1, 1], [1, 1]])
})

it('stops when another member has signed in meanwhile', async () => {
  core.userinfo = { ...core.userinfo, uid: 1 }
  const post = vi.spyOn(core, 'post').mockReset().mockImplementation(async () => {
    // The account changes while the request is under way. A single call proves that neither a
    // retry nor the message to friend 4 goes out under the new account.
    core.userinfo = { ...core.userinfo, uid: 2 }
    throw new CallFailed('network')
  })
  await expect(sendToAll([3, 4], { text: 'a' }, () => {})).rejects.toMatchObject({ reason: 'session' })
  expect(post).toHaveBeenCalledOnce()
})
