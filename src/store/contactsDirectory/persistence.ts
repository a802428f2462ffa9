/*
 * Writes pages from memory to the phone, then the manifest that lists them, and finally removes
 * the member's other pages. The order matters, because a manifest lists only pages that are stored
 * already. New pages wait in `runtime.unsavedPages`, which all calls share, so a superseded call
 * can stop and leave the rest to its successor.
 */
import type { ContactPage, StoredContactsManifest } from './contactsDirectory.dto'
import { CONTACTS_CACHE_MAX_MANIFEST_PAGES, type ContactsWriteResult } from './persistentCache'
import { type ContactsRuntime, isOwnerCurrent, queueStorageWork, takeRequestOwner } from './runtime'
import type { ContactsState } from './state'

/**
 * Picks the fields one by one, so that the segment and other passing state aren't stored.
 */
export function manifestOf({ uid, revision, total, buckets, pageSize, maxPageSize, activeLetter, lastVerifiedAt }: ContactsState): StoredContactsManifest {
  return { uid, revision, total, buckets, pageSize, maxPageSize, activeLetter, lastVerifiedAt }
}

/** Stores new pages and the current letter. A newer call takes over the pages of an unfinished one. */
export async function persistContactsState(runtime: ContactsRuntime, state: ContactsState, newPages: ContactPage[] = []): Promise<ContactsWriteResult> {
  const { uid, revision } = state
  if (!uid || !revision)
    return { stored: false }
  const owner = takeRequestOwner(runtime, state, `storage:${uid}`)
  newPages.forEach(page => runtime.unsavedPages.set(page.key, page))
  // The manifest and the keys are fixed now, before the work waits in the queue, so they fit the
  // revision read above.
  const manifest = { ...manifestOf(state), activeLetter: runtime.chosenLetter || state.activeLetter }
  const pageKeys = pageKeysToStore(runtime, state)
  const stale: ContactsWriteResult = { stored: false, reason: 'stale_owner' }

  return queueStorageWork(runtime, uid, async () => {
    for (const [key, page] of runtime.unsavedPages) {
      // Checked before each page is taken out, so the remaining ones stay in the map for the newer
      // call.
      if (!isOwnerCurrent(runtime, state, owner))
        return stale
      // Pages of another member or revision are dropped here without being written.
      runtime.unsavedPages.delete(key)
      if (page.uid !== uid || page.revision !== revision)
        continue
      const written = await runtime.cache.writePage(page)
      if (!written.stored)
        return written
    }
    if (!isOwnerCurrent(runtime, state, owner))
      return stale
    // Cleanup waits for this to succeed. Otherwise the previous manifest would stay while its
    // pages are removed.
    const published = await runtime.cache.publishManifest(manifest, pageKeys)
    if (published.stored)
      await runtime.cache.cleanup(uid, revision, pageKeys)
    return published
  })
}

/** The displayed pages, followed by the most recently used ones. */
function pageKeysToStore({ pageCache, pageCacheState: { entries } }: ContactsRuntime, { uid, revision, segment }: ContactsState): string[] {
  const pages = [...pageCache.values()].filter(page => page.uid === uid && page.revision === revision)
  // The highest access value comes first: 5, 9 and 7 become 9, 7, 5.
  const keys = pages.map(({ key }) => key).sort((a, b) => (entries.get(b)?.access ?? 0) - (entries.get(a)?.access ?? 0))
  const displayed = segment.pageKeys.filter(key => keys.includes(key))
  // A Set keeps the first occurrence, so displayed pages stay in front and are the last to fall to
  // the limit.
  return [...new Set([...displayed, ...keys])].slice(0, CONTACTS_CACHE_MAX_MANIFEST_PAGES)
}
