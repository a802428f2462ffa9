/*
 * Tests the cache together with the platform's storage, so that values can be damaged, removed or
 * counted behind its back. Each test starts with empty storage and a new cache that uses the real
 * clock and the default limits. The eviction test uses a small cache instead, whose clock advances
 * with every call, so no two uses have the same time.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { storage } from '@/platform/storage'
import type { ContactPage } from './contactsDirectory.dto'
import { ContactsPersistentCache, contactsStorageChecksum } from './persistentCache'

/**
 * `size` sets the length of one text in the row, and with it the bytes that the page takes.
 */
const page = (letter: string, revision = '345', uid = 12, size = 10): ContactPage => ({
  key: `${uid}:${revision}:${letter}:i`,
  uid,
  revision,
  letter,
  cursor: 'i',
  rows: [{ u: 7, l: letter, r: 'x'.repeat(size), a: '' }],
  firstFuid: 7,
  lastFuid: 7,
  hasBefore: false,
  hasAfter: false,
  serverChecksum: '',
  touchedAt: 1,
})
const manifest = { uid: 12, revision: '345', total: 1, buckets: [{ l: 'A', c: 1 }], pageSize: 200, maxPageSize: 500, activeLetter: 'A', lastVerifiedAt: 0 }

let cache: ContactsPersistentCache
let now: number

/** A cache with room for four pages of 1000 characters. */
const smallCache = () => new ContactsPersistentCache(undefined, { totalBytes: 8000, indexReserveBytes: 2000, perKeyBytes: 2000, now: () => ++now })
/**
 * Looks at the storage directly, because readPage would update the time of last use or remove a
 * damaged page and so change what is tested.
 */
const stored = async (cache: ContactsPersistentCache, pages: ContactPage[]) => {
  const found = await Promise.all(pages.map(({ key }) => cache.getOptional(cache.pageStorageKey(key))))
  return pages.filter((_, at) => found[at]).map(({ letter }) => letter).join('')
}

beforeEach(() => {
  storage.clear()
  now = 1000
  cache = new ContactsPersistentCache()
})

it('computes the checksum of a text', () => {
  // For an empty text the loop doesn't run, which leaves the two start values side by side.
  expect([contactsStorageChecksum('abc'), contactsStorageChecksum('')]).toEqual(['1a47e90b997b3013', '811c9dc585ebca77'])
})

it.each<[string, (key: string) => void, Partial<ContactPage>?]>([
  ['was modified', key => storage.set(key, { ...storage.get<object>(key), payload: page('#', '345', 12, 11) })],
  ['has another format', key => storage.set(key, { ...storage.get<object>(key), v: '1' })],
  ['has another revision', () => {}, { revision: '346' }],
  ['belongs to another member', () => {}, { uid: 13 }],
])('removes a page that %s', async (_, damage, expected = {}) => {
  // The page key is percent-encoded: each colon becomes %3A and # becomes %23.
  const key = 'VelmoraContactsV2:page:12%3A345%3A%23%3Ai'
  await cache.writePage(page('#'))
  // This read also marks the page as verified, so the second one shows that reading checks the
  // stored value again regardless.
  expect(await cache.readPage('12:345:#:i', page('#'))).toEqual(page('#'))
  damage(key)
  expect(await cache.readPage('12:345:#:i', { ...page('#'), ...expected })).toBeNull()
  expect(storage.keys()).not.toContain(key)
})

it('evicts the least recently used pages', async () => {
  const cache = smallCache()
  // Values may take 8000 - 2000 = 6000 bytes. With its envelope each page takes between 1200 and
  // 1500, so four fit and a fifth doesn't.
  const pages = [...'ABCDEF'].map(letter => page(letter, '345', 12, 1000))
  for (const each of pages.slice(0, 4))
    expect(await cache.writePage(each)).toMatchObject({ stored: true })
  // Reading A and writing C again makes both recent. B is then the oldest, so it gives way to E,
  // while D stays.
  await cache.readPage(pages[0]!.key)
  await cache.writePage(pages[2]!)
  await cache.writePage(pages[4]!)
  expect(await stored(cache, pages)).toBe('ACDE')
  // Refused for its own size before anything is evicted, hence the unchanged result below.
  expect(await cache.writePage(page('F', '345', 12, 2000))).toMatchObject({ stored: false, reason: 'per_key_limit' })
  expect(await stored(cache, pages)).toBe('ACDE')
})

it('removes what it couldn\'t store completely, and stores later pages again', async () => {
  // Only the first save fails, which is that of the page itself, before the index is touched.
  vi.spyOn(storage, 'save').mockRejectedValueOnce(new Error('full'))
  expect(await cache.writePage(page('A'))).toMatchObject({ stored: false, reason: 'write_failed' })
  expect(storage.keys()).toEqual([])
  // Here the page is stored, but no index fits into 10 bytes, so the page has to be removed again.
  const tight = new ContactsPersistentCache(undefined, { indexReserveBytes: 10 })
  expect(await tight.writePage(page('A'))).toMatchObject({ stored: false, reason: 'index_write_failed' })
  expect(storage.keys()).toEqual([])
  expect(await cache.writePage(page('A'))).toMatchObject({ stored: true })
})

it('returns a stored list only if it is complete', async () => {
  expect(await cache.publishManifest(manifest, ['12:345:A:i'])).toMatchObject({ stored: false, reason: 'missing_manifest_pages' })
  await cache.writePage(page('A'))
  await cache.writePage(page('B'))
  // The key without a page and the duplicate are left out, and the given order is kept.
  await cache.publishManifest(manifest, ['12:345:B:i', 'gone', '12:345:A:i', '12:345:B:i'])
  const account = await cache.readAccount(12)
  expect([account?.manifest.pageKeys, account?.pages]).toEqual([['12:345:B:i', '12:345:A:i'], [page('B'), page('A')]])

  // The cache still remembers B as verified, but reading an account opens each page, notices the
  // loss and removes the manifest too.
  storage.remove(cache.pageStorageKey('12:345:B:i'))
  expect([await cache.readAccount(12), await cache.readAccount(13)]).toEqual([null, null])
  expect(storage.keys()).not.toContain(cache.manifestKey(12))
})

it('removes the pages of one member only', async () => {
  const pages = [page('A', '344'), page('A'), page('B'), page('C', '344', 1)]
  for (const each of pages)
    await cache.writePage(each)
  // Removes A of revision 344 and B, which isn't among the keys to keep. C belongs to member 1 and
  // stays, although its revision is 344 too.
  expect(await cache.cleanup(12, '345', ['12:345:A:i'])).toEqual({ removed: 2, scanned: 4 })
  expect(await stored(cache, pages)).toBe('AC')
  await cache.removeAccount(12)
  expect(await stored(cache, pages)).toBe('C')
})
