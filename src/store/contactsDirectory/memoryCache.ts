/*
 * Keeps pages in a map, with an entry beside each that records its size and last use.
 * `putCachedPage` first works out which pages would have to go and only then changes the map,
 * while `trimPageCache` brings an overfull cache back within its limits. Both take their order
 * from `evictionCandidates`. Pages can also be put into the map directly; `entryOf` then adds
 * their entry when one is first needed. Removal should go through `removeCachedPage`, which keeps
 * the byte total in step with the entries.
 */
import type { ContactPage } from './contactsDirectory.dto'
import { normalizeContactRevision, normalizeContactUid } from './format'
import { CONTACTS_CACHE_PER_KEY_BYTES, utf8ByteLength } from './persistentCache'
import type { ContactsState } from './state'

/* A cache of pages in memory, limited in their number and size. */

export const CONTACTS_MEMORY_CACHE_MAX_PAGES = 320
export const CONTACTS_MEMORY_CACHE_MAX_BYTES = 8 * 1024 * 1024
/**
 * The same limit as for one key of the persistent cache.
 */
export const CONTACTS_MEMORY_CACHE_MAX_PAGE_BYTES = CONTACTS_CACHE_PER_KEY_BYTES

interface PageCacheEntry {
  bytes: number
  uid: number
  revision: string
  /** sequence number of the last use */
  access: number
}

export interface MemoryPageCache {
  pageCache: Map<string, ContactPage>
  pageCacheState: {
    maxPages: number
    maxBytes: number
    bytes: number
    /** the highest `access` so far */
    sequence: number
    entries: Map<string, PageCacheEntry>
  }
  /**
   * The clock is passed in, so its owner decides what time pages are stamped with.
   */
  now: () => number
}

type DisplayedList = Pick<ContactsState, 'uid' | 'revision' | 'segment'>

/**
 * The size is that of the page as JSON in UTF-8, not the memory it occupies.
 */
export const pageBytes = (page: ContactPage) => utf8ByteLength(JSON.stringify(page))

/** Creates the entry for pages that were put into `pageCache` directly. */
function entryOf({ pageCacheState: cache }: MemoryPageCache, page: ContactPage): PageCacheEntry {
  const known = cache.entries.get(page.key)
  if (known)
    return known
  // A valid `touchedAt` serves as the last use, and the sequence is raised to it. With a sequence
  // of 5 and a page touched at 1000, the next use gets 1001, so it still counts as later.
  const access = Number.isSafeInteger(page.touchedAt) && page.touchedAt >= 0 ? page.touchedAt : cache.sequence + 1
  const entry = { bytes: pageBytes(page), uid: normalizeContactUid(page.uid), revision: normalizeContactRevision(page.revision), access }
  cache.sequence = Math.max(cache.sequence, access)
  cache.bytes += entry.bytes
  cache.entries.set(page.key, entry)
  return entry
}

/** Pages that may be evicted: first those of other members, then of other revisions, each sorted by last use. */
export function evictionCandidates(runtime: MemoryPageCache, uid: number, revision: string, protectedKeys: string[], newKey: string): string[] {
  const keep = new Set([...protectedKeys, newKey])
  return [...runtime.pageCache.values()].filter(({ key }) => !keep.has(key))
    .map((page) => {
      const { access, ...of } = entryOf(runtime, page)
      // For uid 12 and revision "345", a page of member 13 gets 0, one of member 12 with "344"
      // gets 1, and one with "345" gets 2. With uid 0 all pages get 2 and only the last use
      // decides.
      const priority = uid && of.uid !== uid ? 0 : uid && revision && of.revision !== revision ? 1 : 2
      return { key: page.key, priority, access }
    })
    .sort((a, b) => a.priority - b.priority || a.access - b.access || (a.key < b.key ? -1 : 1))
    .map(({ key }) => key)
}

/** Returns false, and changes nothing, if the page is too large or would have to replace displayed pages. */
export function putCachedPage(runtime: MemoryPageCache, state: DisplayedList, page: ContactPage): boolean {
  const { pageCache, pageCacheState: cache, now } = runtime
  if (!page.key)
    return false
  // A copy gets the new time; the caller's page stays as it is.
  const cached = { ...page, touchedAt: now() }
  const size = pageBytes(cached)
  if (size >= CONTACTS_MEMORY_CACHE_MAX_PAGE_BYTES || size > cache.maxBytes)
    return false

  const old = pageCache.get(page.key)
  // The old page under this key will be replaced, so it doesn't count against the limit.
  let pages = pageCache.size - (old ? 1 : 0)
  let bytes = cache.bytes - (old ? entryOf(runtime, old).bytes : 0)
  const fits = () => pages + 1 <= cache.maxPages && bytes + size <= cache.maxBytes
  const isDisplayed = page.uid === state.uid && page.revision === state.revision
  const candidates = fits() ? [] : evictionCandidates(runtime, page.uid || state.uid, page.revision || state.revision, isDisplayed ? state.segment.pageKeys : [], page.key)
  const evicted: string[] = []
  // Only plans the eviction on local totals. If the page still doesn't fit afterwards, no page has
  // been removed.
  while (!fits() && candidates.length) {
    const key = candidates.shift()!
    pages--
    bytes -= cache.entries.get(key)!.bytes
    evicted.push(key)
  }
  if (!fits())
    return false

  // The old version must go too, because `entryOf` would otherwise return its entry with the
  // outdated size.
  for (const key of [...evicted, page.key])
    removeCachedPage(runtime, key)
  pageCache.set(page.key, cached)
  entryOf(runtime, cached)
  // The new entry took its last use from the clock, which may lag behind the sequence. Touching it
  // makes it the most recent in any case.
  touchCachedPage(runtime, page.key)
  return true
}

export function touchCachedPage(runtime: MemoryPageCache, key: string): ContactPage | undefined {
  const page = runtime.pageCache.get(key)
  if (page)
    entryOf(runtime, page).access = ++runtime.pageCacheState.sequence
  return page
}

/**
 * An unknown key changes nothing and returns false.
 */
export function removeCachedPage({ pageCache, pageCacheState: cache }: MemoryPageCache, key: string): boolean {
  cache.bytes = Math.max(0, cache.bytes - (cache.entries.get(key)?.bytes ?? 0))
  cache.entries.delete(key)
  return pageCache.delete(key)
}

/**
 * Returns how many pages were dropped.
 */
function dropPages(runtime: MemoryPageCache, isObsolete: (page: ContactPage) => boolean): number {
  const pages = [...runtime.pageCache.values()].filter(isObsolete)
  pages.forEach(({ key }) => removeCachedPage(runtime, key))
  return pages.length
}

export const dropUserPages = (runtime: MemoryPageCache, uid: number) => dropPages(runtime, page => uid > 0 && page.uid === uid)

/**
 * Needs a valid uid and revision: an empty revision differs from that of every page and would
 * clear all of the member's pages.
 */
export const dropOtherRevisions = (runtime: MemoryPageCache, { uid, revision }: DisplayedList) =>
  dropPages(runtime, page => uid > 0 && revision !== '' && page.uid === uid && page.revision !== revision)

export function trimPageCache(runtime: MemoryPageCache) {
  const { pageCache, pageCacheState: cache } = runtime
  // Building the candidates also creates absent entries, so the byte total is complete before the
  // loop reads it. No keys are protected here, and the least recently used page goes first.
  const candidates = evictionCandidates(runtime, 0, '', [], '')
  while (pageCache.size > cache.maxPages || cache.bytes > cache.maxBytes)
    removeCachedPage(runtime, candidates.shift()!)
}
