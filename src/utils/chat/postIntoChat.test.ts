/*
 * Checks a retry after a request whose reply was lost: it must find the message that the first
 * attempt created, and must not mistake another one for it.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { core } from '@/core'
import { kinds } from '@/shared/chat'
import { postIntoChat } from './postIntoChat'

beforeEach(() => {
  core.userinfo = { ...core.userinfo, uid: 1 }
})

// The title doubles as the cid, so the two rows act on different conversations.
it.each([
  ['finds the card whose reply was lost', kinds.exchangeRequest, 1],
  ['takes nothing else that was written since for it', kinds.text, 2],
])('%s', async (place, written, posts) => {
  const messages = [{ id: 4, uid: 1, highmode: kinds.text as number }]
  // Hands out a copy, so that the message pushed later doesn't slip into a list that was loaded
  // before it.
  vi.spyOn(core, 'get').mockImplementation(async () => ({ firstid: 0, messages: [...messages] }))
  // The first post stores its message and then fails, which is how a lost reply looks to the
  // caller.
  const post = vi.spyOn(core, 'post').mockReset().mockImplementationOnce(async () => {
    messages.push({ id: 5, uid: 1, highmode: written })
    throw new Error('offline')
  }).mockResolvedValue({ type: 'success' })
  const ask = () => postIntoChat({ type: 'normal', cid: place }, 'contact/requestExchange', {}, { kind: kinds.exchangeRequest })
  await expect(ask()).rejects.toThrow()
  expect(core.isSuccess(await ask())).toBe(true)
  expect(post).toHaveBeenCalledTimes(posts)
})
