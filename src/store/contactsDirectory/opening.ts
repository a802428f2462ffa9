import { contactRequestKey, createContactPage, normalizeContactLetter, validateContactsManifest, validateStoredContactPage, validateStoredContactsManifest } from './format'
import { dropOtherRevisions, type MemoryPageCache, putCachedPage, touchCachedPage } from './memoryCache'
import { persistContactsState } from './persistence'
import type { ContactsManifest, ContactsSegment } from './contactsDirectory.dto'
import { ContactsRequestError, errorRecord, toRequestError } from './requests'
import { type ContactsRuntime, isOwnerCurrent, networkOwner, runWithRetry, takeRequestOwner } from './runtime'
import { firstPageKeyForLetter, flattenContactPages } from './segments'
import { type ContactsState, mutations } from './state'

/** milliseconds after which the server is asked whether the list that shows is still right */
export const CONTACTS_VISIBLE_REVALIDATE_MS = 60_000
export const CONTACTS_RENDER_SEGMENT_PAGES = 4
export const CONTACTS_RENDER_SEGMENT_CONTACTS = 1000

/** What the steps of the directory share, and those of its actions that they set off. */
export interface ContactsContext {
  runtime: ContactsRuntime
  state: ContactsState
  revalidate: (payload: { reason: string }) => Promise<boolean>
  prefetchAdjacent: () => Promise<boolean>
}

export function buildSegment(runtime: MemoryPageCache, pageKeys: string[]): ContactsSegment {
  const keys = pageKeys.slice(0, CONTACTS_RENDER_SEGMENT_PAGES)
  keys.forEach(key => touchCachedPage(runtime, key))
  return flattenContactPages(keys, runtime.pageCache, { maxContacts: CONTACTS_RENDER_SEGMENT_CONTACTS })
}

/** The letter that the member is at, or the nearest one that still shows. */
export function chooseActiveLetter({ renderRows, firstLetter, lastLetter }: ContactsSegment, letter: string, mode: 'append' | 'prepend'): string {
  const wanted = normalizeContactLetter(letter)
  if (renderRows.some(row => row.letter === wanted))
    return wanted
  return mode === 'prepend' ? lastLetter : firstLetter
}

const valid = <T>(check: () => T): T | undefined => {
  try {
    return check()
  }
  catch {
    return undefined
  }
}

/** Shows what the phone has kept, where nothing shows yet. */
export async function restoreFromCache({ runtime, state }: ContactsContext): Promise<boolean> {
  const { uid } = state
  if (!uid || state.revision)
    return false
  const owner = takeRequestOwner(runtime, state, `cache-restore:${uid}`, { revision: '', intentIndependent: true })
  const account = await runtime.cache.readAccount(uid).catch(() => null)
  const manifest = account && isOwnerCurrent(runtime, state, owner) && valid(() => validateStoredContactsManifest(account.manifest))
  if (!manifest || manifest.uid !== uid)
    return false

  const pages = account.pages.flatMap(page => valid(() => validateStoredContactPage(page)) ?? [])
    .filter(page => page.uid === uid && page.revision === manifest.revision && putCachedPage(runtime, state, page))
  const letters = [manifest.activeLetter, ...manifest.buckets.map(({ l }) => l)]
  const start = letters.map(letter => firstPageKeyForLetter(runtime.pageCache, uid, manifest.revision, letter)).find(Boolean)
    ?? pages.find(({ key }) => runtime.pageCache.has(key))?.key
  if (manifest.total && !start)
    return false
  const segment = buildSegment(runtime, start ? [start] : [])
  runtime.placeLetter = manifest.activeLetter
  mutations.RESTORE_CACHE(state, { manifest, segment, activeLetter: chooseActiveLetter(segment, manifest.activeLetter, 'append') })
  return true
}

/** Asks whether the list is still the same, and takes the new one's beginning if it isn't. */
export async function fetchManifest(context: ContactsContext, { forceFull = false } = {}): Promise<boolean> {
  const { runtime, state } = context
  const known = forceFull ? '' : state.revision
  const publisher = takeRequestOwner(runtime, state, 'manifest-publish', { intentIndependent: true })
  const isCurrent = () => isOwnerCurrent(runtime, state, publisher, { revision: known !== '' })
  const key = contactRequestKey('manifest', state.uid, known)
  const owner = networkOwner(runtime, state, key)
  mutations.SET_LOADING(state, { manifest: true })
  try {
    const manifest = await runtime.scheduler.schedule({ key, lane: 'critical', owner, run: () => runWithRetry(context, owner, 'critical', () => askManifest(runtime, known)) })
    if (!isCurrent())
      return false
    takeManifest(context, manifest)
    context.prefetchAdjacent().catch(() => {})
    return true
  }
  catch (error) {
    noteFailure(context, error, isCurrent())
    return false
  }
  finally {
    if (isOwnerCurrent(runtime, state, publisher, { revision: false }))
      mutations.SET_LOADING(state, { manifest: false })
  }
}

async function askManifest({ apiGet }: ContactsRuntime, known: string): Promise<ContactsManifest> {
  const reply = await apiGet('friend/contacts_manifest', known ? { known_revision: known } : {})
  return checked(() => validateContactsManifest(reply))
}

export function checked<T>(check: () => T): T {
  try {
    return check()
  }
  catch (error) {
    throw toRequestError(error)
  }
}

function takeManifest({ runtime, state }: ContactsContext, manifest: ContactsManifest) {
  if (manifest.unchanged) {
    if (manifest.revision !== state.revision)
      throw new ContactsRequestError('manifest_unchanged_revision_mismatch')
    mutations.VERIFIED(state, runtime.now())
    void persistContactsState(runtime, state)
    return
  }
  const { revision, total, buckets, page_size: pageSize, max_page_size: maxPageSize, first_window } = manifest
  const first = first_window ? [createContactPage(state.uid, first_window)] : []
  if (!first.every(page => putCachedPage(runtime, state, page)))
    throw new ContactsRequestError('contacts_memory_cache_limit')
  mutations.REPLACE_MANIFEST(state, {
    manifest: { uid: state.uid, revision, total, buckets, pageSize, maxPageSize, activeLetter: buckets[0]?.l ?? '', lastVerifiedAt: runtime.now() },
    segment: buildSegment(runtime, first.map(({ key }) => key)),
  })
  dropOtherRevisions(runtime, state)
  void persistContactsState(runtime, state, first)
}

function noteFailure({ runtime, state }: ContactsContext, error: unknown, isCurrent: boolean) {
  const { cancelled, stale } = error as ContactsRequestError
  if (cancelled || !isCurrent)
    return
  mutations.SET_ERROR(state, errorRecord(error, runtime.now))
  if (stale)
    mutations.INVALIDATE(state)
}

/** Asks again from time to time while the list shows. */
export function armVisibleRevalidation(context: ContactsContext) {
  const { runtime, state } = context
  const { uid, generation } = state
  clearTimeout(runtime.visibleTimer)
  runtime.visibleTimer = undefined
  if (!state.visible || !uid)
    return
  runtime.visibleTimer = setTimeout(() => {
    runtime.visibleTimer = undefined
    if (state.visible && state.uid === uid && state.generation === generation)
      void context.revalidate({ reason: 'visible-interval' })
  }, CONTACTS_VISIBLE_REVALIDATE_MS)
}
