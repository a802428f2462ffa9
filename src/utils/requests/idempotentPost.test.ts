/*
 * Checks when a costly request may go out again after a lost answer. `core.post` is mocked to lose
 * answers and `core.confirm` to play the member's decision, so the calls of both show what was
 * sent and what was asked. The last test covers `createOnce`, which settles the first version of a
 * draft before it sends an edited one.
 */
import { flushPromises } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { core } from '@/core'
import { CallFailed } from '@/core/callFailed'
import { createOnce, idempotentPost } from './idempotentPost'

// The steps are: 10 is lost, 20 passes, 10 is declined, 10 is agreed to, and 10 once more needs no
// question because the repetition was answered. The declined one never reaches `send`, so four
// requests remain.
it('warns after a lost answer, reloads, and repeats the request only after a question, also on another page', async () => {
  const send = vi.spyOn(core, 'post').mockRejectedValueOnce(new CallFailed('timeout')).mockResolvedValue({ type: 'success' })
  const confirm = vi.spyOn(core, 'confirm').mockResolvedValue(false)
  const reload = vi.fn()
  const withdraw = (amount: number) => idempotentPost(reload)('credit/cash', { amount })

  await expect(withdraw(10)).rejects.toThrow(CallFailed)
  // The warning isn't awaited by the request, so `reload` runs only after the rejection has
  // already arrived.
  await flushPromises()
  expect(reload).toHaveBeenCalledOnce()
  await withdraw(20)
  await expect(withdraw(10)).rejects.toThrow(CallFailed)
  confirm.mockResolvedValue(true)
  await withdraw(10)
  await withdraw(10)

  expect(confirm.mock.calls.map(([, title]) => title)).toEqual(['结果未确认', '确定再次提交？', '确定再次提交？'])
  const ids = send.mock.calls.map(([, , options]) => options?.requestid)
  // Four different ids: the repetition of 10 isn't a direct one, as 20 went out in between.
  expect(ids.map(id => ids.indexOf(id))).toEqual([0, 1, 2, 3])
})

it('asks again for a recipient whose request got no answer, whoever else is chosen then', async () => {
  const send = vi.spyOn(core, 'post').mockRejectedValueOnce(new CallFailed('timeout')).mockResolvedValue({ type: 'success' })
  vi.spyOn(core, 'confirm').mockResolvedValue(false)
  // The identity leaves out `uids`, and each recipient is remembered separately. So 4 is
  // recognised within 3 and 4, while 3 alone raises no question.
  const invite = (recipients: number[]) => idempotentPost()('friend/recommend', { uids: recipients.join() }, { recipients }, { gid: 1 })
  await expect(invite([4])).rejects.toThrow(CallFailed)
  await expect(invite([3, 4])).rejects.toThrow(CallFailed)
  await invite([3])
  expect(send.mock.calls.map(([, data]) => data)).toEqual([{ uids: '4' }, { uids: '3' }])
})

// The error page is a string and no record, so it counts as a lost answer although the call itself
// succeeded.
it.each([
  ['an error page', () => Promise.resolve('Bad Gateway'), false, 1],
  ['the end of the session', () => Promise.reject(new CallFailed('session')), false, 0],
  ['a lost answer to a repeatable request', () => Promise.reject(new CallFailed('network')), true, 0],
  ['no network', () => Promise.reject(new CallFailed('network')), false, 0],
])('warns only if something may have been done that must not be repeated: %s', async (name, answer, isRepeatable, warnings) => {
  core.networkState = name !== 'no network'
  vi.spyOn(core, 'post').mockImplementation(answer)
  const confirm = vi.spyOn(core, 'confirm').mockResolvedValue(true)
  // The name makes the content of each case different, so a request left unanswered by one case
  // raises no question in the next.
  await expect(idempotentPost()('member/page', { name }, { isRepeatable })).rejects.toThrow(CallFailed)
  expect(confirm).toHaveBeenCalledTimes(warnings)
  core.networkState = true
})

it('creates no duplicate when the content has changed after a lost reply', async () => {
  let id = 0
  const send = vi.fn<(words: string) => Promise<boolean>>()
  const save = createOnce(() => !id, send)
  send.mockRejectedValueOnce(new Error('No answer'))
  await expect(save('first')).rejects.toThrow()
  // The assignment is intended: it gives the draft an id, so `isNew` is false from then on, and it
  // makes the answer true.
  send.mockImplementation(async () => Boolean(id = 7))
  expect(await save('changed')).toBe(true)
  expect(await save('again')).toBe(true)
  expect(send.mock.calls.flat()).toEqual(['first', 'first', 'changed', 'again'])
})
