/*
 * Gets pages from the memory cache or the server, and works out which page extends the displayed
 * segment at either end. planEdgeRequest turns the segment's outermost page into a request,
 * fetchEdgePage carries it out, and both it and other callers rely on fetchPage for caching, owner
 * checks and storing. The segment itself isn't changed here; callers get the page and have to
 * build a new one. When the server reports a stale revision, the state is invalidated and a
 * revalidation starts.
 */
import type { ContactPage } from './contactsDirectory.dto'
import { CONTACTS_DEFAULT_PAGE_SIZE, CONTACTS_MAX_CURSOR, CONTACTS_MAX_PAGE_SIZE, contactPageKey, contactRequestKey, createContactPage, normalizeContactLetter, validateContactsWindow } from './format'
import { type MemoryPageCache, putCachedPage, touchCachedPage } from './memoryCache'
import { type ContactsContext, validateReply } from './opening'
import { persistContactsState } from './persistence'
import { ContactsRequestError, errorRecord } from './requests'
import { type ContactsRuntime, isOwnerCurrent, networkOwner, type RequestOwner, runWithRetry, takeRequestOwner } from './runtime'
import type { ContactsLane } from './scheduler'
import { adjacentBucket } from './segments'
import { type ContactsState, mutations } from './state'

/** maximum number of rows in a page that extends the list */
export const CONTACTS_EDGE_PAGE_SIZE = 500

export type EdgeDirection = 'before' | 'after'

export interface PageRequest {
  letter: string
  /**
   * Missing or 0 means no cursor. planEdgeRequest sets at most one of the two.
   */
  afterFuid?: number
  beforeFuid?: number
  /** the end of the list that the page extends */
  edge?: 'append' | 'prepend'
  lane?: ContactsLane
  intentId?: number
}

/** Returns a page from memory or from the server; undefined if the request failed or is outdated. */
export async function fetchPage(context: ContactsContext, request: PageRequest): Promise<ContactPage | undefined> {
  const { runtime, state } = context
  const { afterFuid = 0, beforeFuid = 0, edge, lane = 'critical', intentId = state.intentId } = request
  const letter = normalizeContactLetter(request.letter)
  // The revision is part of the key, so pages of an earlier revision aren't found. A hit returns
  // before an owner is taken, and causes neither a loading flag nor a write.
  const pageKey = contactPageKey(state.uid, state.revision, letter, afterFuid, beforeFuid)
  const known = touchCachedPage(runtime, pageKey)
  if (known)
    return known

  // The scope contains the lane, so that a prefetch doesn't supersede a request that the member is waiting for.
  const publisher = takeRequestOwner(runtime, state, `window-publish:${pageKey}:${lane}`, { intentId })
  const isCurrent = () => isOwnerCurrent(runtime, state, publisher)
  // Entering the next letter at the end of the list has no cursor either, but `edge` marks it as
  // an extension, which gets the larger limit. For extensions, a maxPageSize of 300 gives 300
  // rows, and one of 800 gives 500.
  const isFirst = !afterFuid && !beforeFuid && !edge
  const limit = isFirst
    ? Math.min(state.pageSize || CONTACTS_DEFAULT_PAGE_SIZE, CONTACTS_MAX_PAGE_SIZE)
    : Math.min(state.maxPageSize || CONTACTS_MAX_PAGE_SIZE, CONTACTS_EDGE_PAGE_SIZE)
  // Unlike the page key, this key contains the limit, so requests for the same page with different
  // limits are distinct.
  const key = contactRequestKey('window', state.uid, state.revision, letter, afterFuid, beforeFuid, limit)
  const owner = networkOwner(runtime, state, key, { intentId })
  if (lane === 'critical')
    mutations.SET_LOADING(state, { window: true })
  try {
    const load = () => requestPage(runtime, owner, { letter, afterFuid, beforeFuid, limit })
    const page = await runtime.scheduler.schedule({ key, lane, owner, run: () => runWithRetry(context, owner, lane, load) })
    // Checked before the page is cached or stored, so an outdated reply leaves no trace.
    if (!isCurrent())
      return undefined
    if (!putCachedPage(runtime, state, page))
      throw new ContactsRequestError('contacts_memory_cache_limit')
    void persistContactsState(runtime, state, [page])
    return page
  }
  catch (error) {
    // An outdated request fails silently; its error would concern a list or an intent that is
    // gone.
    if (isCurrent())
      recordFailure(context, error as ContactsRequestError, lane)
    return undefined
  }
  finally {
    if (lane === 'critical' && isCurrent())
      mutations.SET_LOADING(state, { window: false })
  }
}

async function requestPage({ apiGet }: ContactsRuntime, { uid, revision }: RequestOwner, { letter, afterFuid, beforeFuid, limit }: { letter: string, afterFuid: number, beforeFuid: number, limit: number }) {
  // Spreading 0 adds nothing, so an unused cursor isn't sent. The uid and the revision come from
  // the owner, because the state may have changed by the time of a retry.
  const reply = await apiGet('friend/contacts_window', { revision, letter, limit, ...afterFuid && { after_fuid: afterFuid }, ...beforeFuid && { before_fuid: beforeFuid } })
  // The reply must match the revision, the letter and the limit that were sent.
  return validateReply(() => createContactPage(uid, validateContactsWindow(reply, { revision, letter, maxRows: limit }), { afterFuid, beforeFuid }))
}

/**
 * A failed prefetch isn't shown to the member, but a stale revision has consequences in every
 * lane, since the whole list is outdated then.
 */
function recordFailure({ runtime, state, revalidate }: ContactsContext, error: ContactsRequestError, lane: ContactsLane) {
  if (error.cancelled)
    return
  if (lane === 'critical')
    mutations.SET_ERROR(state, errorRecord(error, runtime.now))
  if (error.stale) {
    mutations.INVALIDATE(state)
    revalidate({ reason: 'stale-window' }).catch(() => {})
  }
}

/** The request for the page before or after the segment; undefined at the end of the list. */
export function planEdgeRequest(runtime: MemoryPageCache, { segment, buckets }: ContactsState, direction: EdgeDirection): PageRequest | undefined {
  // An empty segment has no outermost key, and its page may have left the memory cache; both give
  // no plan.
  const key = direction === 'before' ? segment.pageKeys[0] : segment.pageKeys.at(-1)
  const page = key && touchCachedPage(runtime, key)
  if (!page)
    return undefined
  // Stays within the letter while it has more rows: a page of B that ends with friend 1199 leads
  // to the rows after 1199. Otherwise the neighbouring letter is next.
  if (direction === 'after' && page.hasAfter && page.lastFuid)
    return { letter: page.letter, afterFuid: page.lastFuid, edge: 'append' }
  if (direction === 'before' && page.hasBefore && page.firstFuid)
    return { letter: page.letter, beforeFuid: page.firstFuid, edge: 'prepend' }
  return nextLetter(buckets, page.letter, direction)
}

function nextLetter(buckets: ContactsState['buckets'], letter: string, direction: EdgeDirection): PageRequest | undefined {
  const next = adjacentBucket(buckets, letter, direction)
  if (!next)
    return undefined
  // Going up, a letter is entered at its end, so the highest cursor asks for its last rows. Going
  // down, no cursor asks for its first ones.
  return direction === 'before' ? { letter: next, beforeFuid: CONTACTS_MAX_CURSOR, edge: 'prepend' } : { letter: next, edge: 'append' }
}

/** Skips one empty page, since a letter may have lost its last friend. */
export async function fetchEdgePage(context: ContactsContext, plan: PageRequest, direction: EdgeDirection): Promise<ContactPage | undefined> {
  const page = await fetchPage(context, plan)
  // An empty page with more rows in this direction isn't the end of its letter. If no further
  // letter exists, the empty page is returned, so undefined still means failed or outdated.
  const isEnd = page && !page.rows.length && !(direction === 'before' ? page.hasBefore : page.hasAfter)
  const next = isEnd && nextLetter(context.state.buckets, page.letter, direction)
  return next ? fetchPage(context, next) : page
}
