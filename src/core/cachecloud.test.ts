/*
 * Runs `cachecloud` three times on one route with a mocked `get`. The order matters: a forced
 * failure rejects while nothing is cached, and falls back only after a success has filled the
 * cache.
 */
import { expect, it, vi } from 'vitest'
import { cachecloud } from './cachecloud'
import { get } from './requests'

vi.mock('./requests', () => ({ get: vi.fn() }))

it('returns the cached reply when the server can\'t be reached', async () => {
  vi.mocked(get).mockRejectedValueOnce(new Error('offline'))
  await expect(cachecloud('navs', true)).rejects.toThrow('offline')
  vi.mocked(get).mockResolvedValueOnce({ names: ['one'] })
  await cachecloud('navs')
  vi.mocked(get).mockRejectedValueOnce(new Error('offline'))
  expect(await cachecloud('navs', true)).toEqual({ names: ['one'] })
})
