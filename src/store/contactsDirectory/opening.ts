/*
 * Brings the list into the state, either from the phone's storage or from a manifest request that
 * carries the known revision. Both ways put pages into the memory cache first, then build a
 * segment from their keys and hand it to a mutation. Each takes a request owner before it waits
 * and checks it afterwards, so that an outdated result changes nothing. After a manifest is
 * applied, the result is also written to storage, and a stale error invalidates the state.
 */
import type { ContactsManifest, ContactsSegment } from './contactsDirectory.dto'
import { contactRequestKey, createContactPage, normalizeContactLetter, validateContactsManifest, validateStoredContactPage, validateStoredContactsManifest } from './format'
import { dropOtherRevisions, type MemoryPageCache, putCachedPage, touchCachedPage } from './memoryCache'
import { persistContactsState } from './persistence'
import { ContactsRequestError, errorRecord, toRequestError } from './requests'
import { type ContactsRuntime, isOwnerCurrent, networkOwner, runWithRetry, takeRequestOwner } from './runtime'
import { firstPageKeyForLetter, flattenContactPages } from './segments'
import { type ContactsState, mutations } from './state'

export const CONTACTS_RENDER_SEGMENT_PAGES = 4
export const CONTACTS_RENDER_SEGMENT_CONTACTS = 1000

/** What the modules of the directory share, and the store actions that they call. */
export interface ContactsContext {
  runtime: ContactsRuntime
  state: ContactsState
  revalidate: (payload: { reason: string }) => Promise<boolean>
  prefetchAdjacent: () => Promise<boolean>
}

/**
 * Keeps the first keys only: of six keys, the last two are ignored. The pages must be in the
 * memory cache already, because the segment is built from there.
 */
export function buildSegment(runtime: MemoryPageCache, pageKeys: string[]): ContactsSegment {
  const keys = pageKeys.slice(0, CONTACTS_RENDER_SEGMENT_PAGES)
  keys.forEach(key => touchCachedPage(runtime, key))
  return flattenContactPages(keys, runtime.pageCache, { maxContacts: CONTACTS_RENDER_SEGMENT_CONTACTS })
}

/** Returns `letter` if the segment contains it, otherwise the nearest letter of the segment. */
export function chooseActiveLetter({ renderRows, firstLetter, lastLetter }: ContactsSegment, letter: string, mode: 'append' | 'prepend'): string {
  const wanted = normalizeContactLetter(letter)
  if (renderRows.some(row => row.letter === wanted))
    return wanted
  // The fallback depends on the mode alone: a segment from C to E gives C for "append" and E for
  // "prepend".
  return mode === 'prepend' ? lastLetter : firstLetter
}

/**
 * Lets the restore skip a single damaged page or give up on a damaged manifest without handling
 * exceptions.
 */
function ifValid<T>(validate: () => T): T | undefined {
  try {
    return validate()
  }
  catch {
    return undefined
  }
}

/** Shows the list from the phone's storage, unless a list is loaded already. */
export async function restoreFromCache({ runtime, state }: ContactsContext): Promise<boolean> {
  const { uid } = state
  if (!uid || state.revision)
    return false
  // Taken before the storage is read, with the empty revision of this moment, because a list from
  // the server may arrive during the read.
  const owner = takeRequestOwner(runtime, state, `cache-restore:${uid}`, { revision: '', intentIndependent: true })
  const account = await runtime.cache.readAccount(uid).catch(() => null)
  // A failed read, an outdated owner and an invalid manifest all give a falsy value here and end
  // in the same return.
  const manifest = account && isOwnerCurrent(runtime, state, owner) && ifValid(() => validateStoredContactsManifest(account.manifest))
  if (!manifest || manifest.uid !== uid)
    return false

  // Invalid pages become an empty array and vanish in flatMap. The filter has a side effect: it
  // puts each matching page into the memory cache, and drops those that the cache refuses.
  const pages = account.pages.flatMap(page => ifValid(() => validateStoredContactPage(page)) ?? [])
    .filter(page => page.uid === uid && page.revision === manifest.revision && putCachedPage(runtime, state, page))
  // The letter of the last visit is tried first, then the others in the order of the buckets. If
  // no letter has its first page in memory, any restored page that is still cached will do.
  const letters = [manifest.activeLetter, ...manifest.buckets.map(({ l }) => l)]
  const start = letters.map(letter => firstPageKeyForLetter(runtime.pageCache, uid, manifest.revision, letter)).find(Boolean)
    ?? pages.find(({ key }) => runtime.pageCache.has(key))?.key
  // Only an empty list may be shown without a page; its segment is built from no keys.
  if (manifest.total && !start)
    return false
  const segment = buildSegment(runtime, start ? [start] : [])
  // Keeps the stored letter even if the segment doesn't contain it and another one is displayed.
  // persistContactsState prefers this value, so the next write doesn't lose it.
  runtime.chosenLetter = manifest.activeLetter
  mutations.RESTORE_CACHE(state, { manifest, segment, activeLetter: chooseActiveLetter(segment, manifest.activeLetter, 'append') })
  return true
}

/** Checks whether the list has changed on the server. If so, loads its first page. Returns false on failure. */
export async function fetchManifest(context: ContactsContext, { forceFull = false } = {}): Promise<boolean> {
  const { runtime, state } = context
  const knownRevision = forceFull ? '' : state.revision
  // Two owners are needed: this one decides whether the result may change the state, the network
  // owner below belongs to the request for one particular revision.
  const publisher = takeRequestOwner(runtime, state, 'manifest-publish', { intentIndependent: true })
  // The revision matters only if it was sent. A full load replaces the list whatever its revision
  // is by then.
  const isCurrent = () => isOwnerCurrent(runtime, state, publisher, { revision: knownRevision !== '' })
  const key = contactRequestKey('manifest', state.uid, knownRevision)
  const owner = networkOwner(runtime, state, key)
  mutations.SET_LOADING(state, { manifest: true })
  try {
    const manifest = await runtime.scheduler.schedule({ key, lane: 'critical', owner, run: () => runWithRetry(context, owner, 'critical', () => requestManifest(runtime, knownRevision)) })
    if (!isCurrent())
      return false
    applyManifest(context, manifest)
    // Not awaited, and its errors are dropped, since the manifest has been applied by now and a
    // failed prefetch mustn't turn that into a failure.
    context.prefetchAdjacent().catch(() => {})
    return true
  }
  catch (error) {
    recordFailure(context, error, isCurrent())
    return false
  }
  finally {
    // The revision is left out of this check because applyManifest may just have changed it. With
    // it, a successful load would leave the loading flag set.
    if (isOwnerCurrent(runtime, state, publisher, { revision: false }))
      mutations.SET_LOADING(state, { manifest: false })
  }
}

async function requestManifest({ apiGet }: ContactsRuntime, knownRevision: string): Promise<ContactsManifest> {
  const reply = await apiGet('friend/contacts_manifest', knownRevision ? { known_revision: knownRevision } : {})
  return validateReply(() => validateContactsManifest(reply))
}

/** Converts validation errors into request errors, which aren't retried. */
export function validateReply<T>(validate: () => T): T {
  try {
    return validate()
  }
  catch (error) {
    throw toRequestError(error)
  }
}

function applyManifest({ runtime, state }: ContactsContext, manifest: ContactsManifest) {
  // "Unchanged" is accepted only for the revision that the state still has. Then just the time of
  // the check is new, and the manifest is stored again without new pages.
  if (manifest.unchanged) {
    if (manifest.revision !== state.revision)
      throw new ContactsRequestError('manifest_unchanged_revision_mismatch')
    mutations.VERIFIED(state, runtime.now())
    void persistContactsState(runtime, state)
    return
  }
  const { revision, total, buckets, page_size: pageSize, max_page_size: maxPageSize, first_window } = manifest
  // Without a first window the array is empty, `every` is true and the segment stays empty. A
  // window that the memory cache refuses throws before the mutation, so the previous list remains
  // in the state.
  const first = first_window ? [createContactPage(state.uid, first_window)] : []
  if (!first.every(page => putCachedPage(runtime, state, page)))
    throw new ContactsRequestError('contacts_memory_cache_limit')
  mutations.REPLACE_MANIFEST(state, {
    manifest: { uid: state.uid, revision, total, buckets, pageSize, maxPageSize, activeLetter: buckets[0]?.l ?? '', lastVerifiedAt: runtime.now() },
    segment: buildSegment(runtime, first.map(({ key }) => key)),
  })
  // Must follow the mutation, since this call and the next one take the current revision from the
  // state.
  dropOtherRevisions(runtime, state)
  void persistContactsState(runtime, state, first)
}

function recordFailure({ runtime, state }: ContactsContext, error: unknown, isCurrent: boolean) {
  // The cast checks nothing: an error of another class has neither field, so it is recorded as an
  // ordinary failure.
  const { cancelled, stale } = error as ContactsRequestError
  if (cancelled || !isCurrent)
    return
  mutations.SET_ERROR(state, errorRecord(error, runtime.now))
  if (stale)
    mutations.INVALIDATE(state)
}

/** Schedules the next check for changes if the list is visible. */
export function armVisibleRevalidation({ runtime, state, revalidate }: ContactsContext) {
  // Remembered now and compared when the timer fires, so that a timer from before a change of
  // member or generation does nothing.
  const { uid, generation } = state
  // Comes before the check below, so that calling this for a hidden list cancels a pending timer.
  runtime.visibleTimer.stop()
  if (!state.visible || !uid)
    return
  runtime.visibleTimer.start(() => {
    if (state.visible && state.uid === uid && state.generation === generation)
      void revalidate({ reason: 'visible-interval' })
  })
}
