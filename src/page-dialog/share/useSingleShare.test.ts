/*
 * Checks when sharing with friends asks before repeating a message. A helper opens a page, sends
 * to three friends with prepared answers and returns the spies' results for the tests to go on
 * with.
 */
import { enableAutoUnmount } from '@vue/test-utils'
import { afterEach, expect, it, vi } from 'vitest'
import { core } from '@/core'
import { CallFailed } from '@/core/callFailed'
import { openTestPage } from '@/platform/testing'
import { useSingleShare } from './useSingleShare'
import type { Target, Targets } from './useTargets'

enableAutoUnmount(afterEach)
// The second test sets the phone offline, which would otherwise leak into later tests.
afterEach(() => core.networkState = true)

const friend = (cid: number): Target => ({ cid, type: 'normal', title: '', avatar: '', words: '' })

/** Sends a message to friends 1 to 3, of whom the first gives no answer and the second refuses. */
async function sendToAll() {
  vi.spyOn(core, 'get').mockResolvedValue(3)
  const confirm = vi.spyOn(core, 'confirm').mockResolvedValue(false)
  // The two prepared answers are used up by friends 1 and 2; friend 3 and all later posts succeed.
  const post = vi.spyOn(core, 'post').mockResolvedValue({ type: 'success' })
    .mockRejectedValueOnce(new CallFailed('network'))
    .mockResolvedValueOnce({ type: 'error', message: '您已屏蔽对方' })
  let share!: ReturnType<typeof useSingleShare>
  await openTestPage({ setup: () => {
    share = useSingleShare({ friends: [{ letter: 'A', list: [1, 2, 3].map(friend) }] } as Targets)
    return () => undefined
  } }, {}, { path: 'page-dialog/share' })
  await share.start({ mid: 7, spct: '', isOwn: false })
  await share.MultiplePost()
  // Taking the calls out of the list makes each `sentTo` tell just the posts since the one before.
  return { share, confirm, sentTo: () => post.mock.calls.splice(0).map(([, data]) => data?.cid) }
}

it('asks before friends might get a message twice, of whom a refusal is none', async () => {
  const { share, confirm, sentTo } = await sendToAll()
  expect([confirm.mock.calls.length, sentTo()]).toEqual([0, [1, 2, 3]])
  await share.MultiplePost()
  await share.doShare(friend(1))
  // Both the mass sending and the single tap ask, and the declined question stops them before any
  // post.
  expect([confirm.mock.calls.length, sentTo()]).toEqual([2, []])
  expect(confirm.mock.calls[0]?.[0]).toMatch(/^1 位/)
  confirm.mockResolvedValue(true)
  await share.MultiplePost()
  // Friend 3 already has the message and is left out; friend 2 is sent to again because a refusal
  // counts as not sent.
  expect([confirm.mock.calls.length, sentTo()]).toEqual([3, [1, 2]])
})

it('doesn’t ask when the message can’t have left the phone', async () => {
  core.networkState = false
  const { share, confirm, sentTo } = await sendToAll()
  await share.MultiplePost()
  // Friend 1 got no answer here either, but was tried offline and so isn't counted as uncertain.
  expect([confirm.mock.calls.length, sentTo()]).toEqual([0, [1, 2, 3, 1, 2]])
})
