import { expect, it, vi } from 'vitest'
import { core } from '@/core'
import { postOnce } from './postOnce'

const created: { id: number }[] = [{ id: 4 }]
const send = () => postOnce('album/post', { text: 'a' }, { list: async () => created, answer: ({ id }) => ({ type: 'success', message: id }) })

it.each([
  ['finds the created record', [{ id: 5 }], { type: 'success', message: 5 }, 1],
  ['repeats the request with the same id', [], { type: 'success' }, 2],
])('after a lost reply it %s', async (_, more, expected, times) => {
  const post = vi.spyOn(core, 'post').mockReset().mockRejectedValueOnce(new Error('lost')).mockResolvedValue({ type: 'success' })
  await expect(send()).rejects.toThrow('lost')
  created.push(...more)
  expect(await send()).toEqual(expected)
  expect(new Set(post.mock.calls.map(([, , options]) => options?.requestid)).size).toBe(1)
  expect(post).toHaveBeenCalledTimes(times)

  await send()
  expect(post).toHaveBeenCalledTimes(times + 1)
})
