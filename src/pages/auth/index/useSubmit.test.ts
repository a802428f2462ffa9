import { expect, it, vi } from 'vitest'
import { core } from '@/core'
import type { SignInState } from './signInState'
import { useSubmit } from './useSubmit'

it('retries an unanswered request with the same id, since the server may have processed it', async () => {
  vi.spyOn(core, 'report').mockReturnValue(false)
  const post = vi.spyOn(core, 'post').mockRejectedValueOnce(new Error('lost')).mockResolvedValue({ type: 'error', message: '验证码错误' })
  const { submit } = useSubmit({ dosubmiting: false, data: {}, region: {} } as SignInState, new AbortController().signal)
  await submit('auth/register', { username: 'a' }).catch(() => {})
  for (const username of ['a', 'a', 'b'])
    await submit('auth/register', { username })
  const ids = post.mock.calls.map(([, , options]) => options?.requestid)
  expect(ids[1]).toBe(ids[0])
  expect(new Set(ids).size).toBe(3)
})

it('signs nobody in who has left the page meanwhile', async () => {
  const post = vi.spyOn(core, 'post').mockReset().mockResolvedValue({ type: 'success' })
  const { submit } = useSubmit({ dosubmiting: false, data: {}, region: {} } as SignInState, AbortSignal.abort())
  await submit('auth/login', { username: 'a' })
  expect(post).not.toHaveBeenCalled()
})
