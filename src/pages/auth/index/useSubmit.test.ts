/*
 * Checks how `submit` behaves when answers are lost, late or no longer wanted, with `core.post`
 * replaced by spies and a state reduced to the fields that `submit` reads.
 */
import { expect, it, vi } from 'vitest'
import { core } from '@/core'
import type { SignInState } from './signInState'
import { useSubmit } from './useSubmit'

it('retries an unanswered request with the same id, since the server may have processed it', async () => {
  vi.spyOn(core, 'report').mockReturnValue(false)
  const post = vi.spyOn(core, 'post').mockRejectedValueOnce(new Error('lost')).mockResolvedValue({ type: 'error', message: '验证码错误' })
  const { submit } = useSubmit({ dosubmiting: false, data: {}, region: {} } as SignInState, new AbortController().signal)
  await submit('auth/register', { username: 'a' }).catch(() => {})
  // The first request was lost, so the repeated "a" reuses its id. The refusal that follows is an
  // answer, so the next "a" gets a new id, and "b" gets another: four calls, three ids.
  for (const username of ['a', 'a', 'b'])
    await submit('auth/register', { username })
  const ids = post.mock.calls.map(([, , options]) => options?.requestid)
  expect(ids[1]).toBe(ids[0])
  expect(new Set(ids).size).toBe(3)
})

it('signs nobody in who has left the page meanwhile', async () => {
  const post = vi.spyOn(core, 'post').mockReset().mockResolvedValue({ type: 'success' })
  // This signal is aborted from the start, as if the page had already closed.
  const { submit } = useSubmit({ dosubmiting: false, data: {}, region: {} } as SignInState, AbortSignal.abort())
  await submit('auth/login', { username: 'a' })
  expect(post).not.toHaveBeenCalled()
})

it('lets the member sign in again after a late answer, but gives slow servers time and uses a code only once', async () => {
  vi.useFakeTimers()
  // The request never gets an answer and ends only when its signal is aborted.
  vi.spyOn(core, 'post').mockReset().mockImplementation((_, __, options) => new Promise((_, reject) => options!.signal!.addEventListener('abort', reject)))
  const state = { dosubmiting: false, data: {}, region: {} } as SignInState
  const { submit } = useSubmit(state, new AbortController().signal)
  // Patience starts at 12 s: after 11 s the first attempt still waits, after 13 s the second gives
  // way and doubles it to 24 s, so the third still waits after 20 s. Codes have no timer and wait
  // even after 60 s.
  for (const [mode, seconds, isWaiting] of [['password', 11, true], ['password', 13, false], ['password', 20, true], ['code', 60, true]] as const) {
    // Without this, `submit` would return at once while the previous attempt is still waiting.
    state.dosubmiting = false
    submit('auth/login', { username: 'a', mode }).catch(() => {})
    await vi.advanceTimersByTimeAsync(seconds * 1000)
    expect(state.dosubmiting).toBe(isWaiting)
  }
  vi.useRealTimers()
})
