import { expect, it, vi } from 'vitest'
import { createOnce } from './idempotentPost'

it('creates no duplicate when the content has changed after a lost reply', async () => {
  let id = 0
  const send = vi.fn<(words: string) => Promise<boolean>>()
  const save = createOnce(() => !id, send)
  send.mockRejectedValueOnce(new Error('No answer'))
  await expect(save('first')).rejects.toThrow()
  send.mockImplementation(async () => Boolean(id = 7))
  expect(await save('changed')).toBe(true)
  expect(await save('again')).toBe(true)
  expect(send.mock.calls.flat()).toEqual(['first', 'first', 'changed', 'again'])
})
