import { beforeEach, expect, it, vi } from 'vitest'
import { storage } from '@/platform/storage'
import { contactsStorageChecksum, dropOtherRevisions, readManifest, readPage, writeManifest, writePage } from './persistentCache'

const page = (letter: string, revision = '345', uid = 12) => ({ uid, revision, letter, cursor: 'i' })
const rows = (size = 10) => [{ u: 7, l: 'A', r: 'x'.repeat(size), a: '' }]
const megabyte = 1024 * 1024
const manifest = { revision: '345', total: 1, buckets: [{ l: 'A', c: 1 }], page_size: 200, max_page_size: 500, activeLetter: 'A' }

beforeEach(() => {
  storage.clear()
  vi.useFakeTimers({ toFake: ['Date'] })
})

it('knows a text by its checksum', () => {
  expect([contactsStorageChecksum('abc'), contactsStorageChecksum('')]).toEqual(['1a47e90b997b3013', '811c9dc585ebca77'])
})

it('gives back only what is whole and belongs to the version', async () => {
  await writePage(page('#'), rows())
  expect(readPage(page('#'))).toEqual(rows())
  expect(readPage(page('#', '346'))).toBeUndefined()

  const key = 'VelmoraContactsV2:page:12%3A345%3A%23%3Ai'
  storage.set(key, { ...storage.get<object>(key), payload: rows(11) })
  expect(readPage(page('#'))).toBeUndefined()
})

it('makes room by what was of no use for the longest time', async () => {
  await writeManifest(12, manifest)
  for (const letter of 'ABCD') {
    vi.advanceTimersByTime(1000)
    expect(await writePage(page(letter), rows(0.9 * megabyte))).toBe(true)
  }
  readPage(page('A'))
  vi.advanceTimersByTime(1000)
  readManifest(12)
  await writePage(page('E'), rows(0.9 * megabyte))
  expect([...'ABCDE'].filter(letter => readPage(page(letter)))).toEqual(['A', 'C', 'D', 'E'])
  expect(readManifest(12)).toEqual(manifest)
  expect(await writePage(page('F'), rows(megabyte))).toBe(false)
})

it('leaves nothing behind when the phone is full, and later pages fit again', async () => {
  vi.spyOn(console, 'warn').mockReturnValue()
  vi.spyOn(storage, 'save').mockRejectedValueOnce(new Error('full'))
  expect(await writePage(page('A'), rows())).toBe(false)
  expect(readPage(page('A'))).toBeUndefined()
  expect(await writePage(page('A'), rows())).toBe(true)
})

it('drops a member\'s other versions, and nothing of anybody else', async () => {
  await Promise.all([writePage(page('A', '344'), rows()), writePage(page('A'), rows()), writePage(page('A', '344', 1), rows())])
  dropOtherRevisions(12, '345')
  expect([page('A', '344'), page('A'), page('A', '344', 1)].map(id => Boolean(readPage(id)))).toEqual([false, true, true])
})
