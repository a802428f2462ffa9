/*
 * Provides the Pinia store for a long friend list that is loaded page by page. Opening it shows
 * the cached list, then asks the server for the manifest, which holds the revision and the friends
 * per letter. Selecting a letter replaces the segment with that letter's first page, and loading
 * at an edge merges a neighbouring page into it. The runtime holds the caches and the request
 * scheduler, while state changes through `mutations`. Since replies can arrive late, work done
 * after a wait is checked against the selection or segment it was started for.
 */
import { defineStore } from 'pinia'
import { computed, shallowReactive, toRefs } from 'vue'
import { onAccountChange } from './accountChange'
import { normalizeContactLetter, normalizeContactUid } from './contactsDirectory/format'
import { dropUserPages, touchCachedPage } from './contactsDirectory/memoryCache'
import { armVisibleRevalidation, buildSegment, chooseActiveLetter, CONTACTS_RENDER_SEGMENT_CONTACTS, CONTACTS_RENDER_SEGMENT_PAGES, type ContactsContext, fetchManifest, restoreFromCache } from './contactsDirectory/opening'
import { type EdgeDirection, fetchEdgePage, fetchPage, type PageRequest, planEdgeRequest } from './contactsDirectory/pages'
import { manifestOf, persistContactsState } from './contactsDirectory/persistence'
import { utf8ByteLength } from './contactsDirectory/persistentCache'
import { cancelContactsWork, type ContactsRuntime, type ContactsRuntimeOptions, createContactsRuntime, queueStorageWork } from './contactsDirectory/runtime'
import { adjacentBucket, firstPageKeyForLetter, mergeContactPageKeys } from './contactsDirectory/segments'
import { initialContactsState, mutations } from './contactsDirectory/state'
import { useRootStore } from './root'
import '.'

interface Lifecycle {
  /** identifies the page that shows the list, so that an older page can't hide the list of a newer one */
  lifecycleOwner?: string
}

interface Opening extends Lifecycle {
  uid?: number
  visible?: boolean
  forceFull?: boolean
  reason?: string
}

const segmentLimits = { maxPages: CONTACTS_RENDER_SEGMENT_PAGES, maxContacts: CONTACTS_RENDER_SEGMENT_CONTACTS }

/**
 * The friends of the signed-in member, for members with too many friends to load at once. The store holds the number of
 * friends per letter and a segment of a few pages around the member's position in the list.
 */
export function createContactsModule(options: ContactsRuntimeOptions & { runtime?: ContactsRuntime } = {}) {
  return defineStore('contacts', () => {
    // A runtime given by the caller is used as it is, so its caches can outlive the store.
    const runtime = options.runtime ?? createContactsRuntime(options)
    // Shallow: only replacing a field updates the views, not a change inside `buckets` or
    // `segment`. Nested objects also stay unwrapped, which the comparison of segments in
    // prefetchAdjacent relies on.
    const state = shallowReactive(initialContactsState())
    // Lets the helpers for opening and paging work on this store's state and call back into it.
    const context: ContactsContext = { runtime, state, revalidate, prefetchAdjacent }

    // An empty segment has no first or last letter; the active letter stands in for both.
    const edgeLetter = (direction: EdgeDirection) => (direction === 'before' ? state.segment.firstLetter : state.segment.lastLetter) || state.activeLetter
    const canLoad = (direction: EdgeDirection) => adjacentBucket(state.buckets, edgeLetter(direction), direction) !== ''

    onAccountChange(uid => uid ? accountChanged({ uid }) : logout())

    function accountChanged({ uid }: { uid: unknown }): boolean {
      const next = normalizeContactUid(uid)
      // The same uid can be reported again, and bootstrap() calls this each time, so an unchanged
      // member keeps the loaded list.
      if (next === state.uid)
        return false
      switchAccount(next)
      return true
    }

    function logout(): boolean {
      switchAccount(0)
      return true
    }

    // The old uid is read first, because cancelling work and removing pages need it after the
    // state has moved on to `next`. Prefetching stays paused until a visible bootstrap().
    function switchAccount(next: number) {
      const { uid } = state
      cancelContactsWork(runtime, uid)
      runtime.scheduler.setPrefetchPaused(true)
      runtime.activeLifecycleOwner = runtime.chosenLetter = ''
      dropUserPages(runtime, uid)
      runtime.unsavedPages.clear()
      mutations.ACCOUNT_CHANGED(state, next)
      // Queued, so that it also removes what a running write still stores.
      if (uid)
        void queueStorageWork(runtime, uid, () => runtime.cache.removeAccount(uid))
    }

    async function bootstrap({ uid, visible = true, forceFull, lifecycleOwner }: Opening = {}): Promise<boolean> {
      const member = normalizeContactUid(uid) || normalizeContactUid(useRootStore().userId)
      if (!member)
        return false
      // Does nothing for the current member; for another one, the old data must be gone before the
      // cache is read.
      accountChanged({ uid: member })
      if (visible) {
        // Without an owner in the call, the page that showed the list last keeps it.
        runtime.activeLifecycleOwner = lifecycleOwner || runtime.activeLifecycleOwner
        mutations.SET_VISIBLE(state, true)
        runtime.scheduler.setPrefetchPaused(false)
      }
      // Awaited, so that the cached list is in place before the server is asked. The request
      // follows whether or not something was restored.
      await restoreFromCache(context)
      return revalidate({ forceFull })
    }

    const enter = (payload: Opening = {}) => bootstrap({ ...payload, visible: true, reason: 'entry' })
    const onShow = (payload: Opening = {}) => bootstrap({ ...payload, visible: true, reason: 'onShow' })
    const refresh = () => revalidate()

    async function revalidate({ forceFull = false }: { forceFull?: boolean, reason?: string } = {}): Promise<boolean> {
      if (!state.uid)
        return false
      const succeeded = await fetchManifest(context, { forceFull })
      // Runs after an unsuccessful request too, whose result is still what the caller gets.
      armVisibleRevalidation(context)
      return succeeded
    }

    function hide({ lifecycleOwner }: Lifecycle = {}): boolean {
      const { activeLifecycleOwner: active } = runtime
      // When a new page opens before the old one unloads, the old page's late call ends here. A
      // call without an owner hides the list in any case.
      if (lifecycleOwner && active && lifecycleOwner !== active)
        return false
      cancelContactsWork(runtime, state.uid)
      runtime.scheduler.setPrefetchPaused(true)
      runtime.activeLifecycleOwner = ''
      mutations.DEACTIVATE(state)
      return true
    }

    /** Marks the list as outdated after a friend has changed. Reloads a visible list, unless `defer` is set. */
    async function invalidate({ reason = '', defer = false }: { reason?: string, defer?: boolean } = {}): Promise<boolean> {
      // Comes first, because requests already under way were made before the change.
      cancelContactsWork(runtime, state.uid)
      mutations.INVALIDATE(state)
      // A hidden or deferred list counts as done: it is marked outdated, and no request is sent.
      return !state.visible || defer || revalidate({ reason })
    }

    async function selectLetter({ letter: chosen }: { letter: string }): Promise<boolean> {
      const letter = normalizeContactLetter(chosen)
      if (!state.uid || !state.revision || !state.buckets.some(({ l }) => l === letter))
        return false
      // Numbers the selections. If Z gets 1 and A gets 2 before Z's page arrives, the check after
      // the wait finds 2 and drops Z.
      const intentId = state.intentId + 1
      mutations.SELECT_INTENT(state, { intentId, letter })
      runtime.chosenLetter = letter
      // The request for the previous letter is outdated and no longer resets this flag itself.
      mutations.SET_LOADING(state, { window: false })
      // Removes only requests that haven't started. One that is already running goes on, and its
      // selection is dropped by the check below.
      runtime.scheduler.cancel(({ key, status, owner }) => status === 'queued' && key.startsWith('window:') && owner?.intentId !== intentId)
      // A first page that is already in memory is shown without a request.
      const page = touchCachedPage(runtime, firstPageKeyForLetter(runtime.pageCache, state.uid, state.revision, letter))
        ?? await fetchPage(context, { letter, intentId })
      if (!page || state.intentId !== intentId)
        return false
      // The segment starts anew with this single page, since the pages shown before needn't adjoin
      // the new letter.
      mutations.REPLACE_SEGMENT(state, { activeLetter: letter, segment: buildSegment(runtime, [page.key]) })
      persistAndPrefetch()
      return true
    }

    // Neither task is awaited, so the caller has its result as soon as the segment is in place. A
    // page that couldn't be prefetched is requested again when the member reaches that edge.
    function persistAndPrefetch() {
      void persistContactsState(runtime, state)
      prefetchAdjacent().catch(() => {})
    }

    async function loadEdge(direction: EdgeDirection): Promise<boolean> {
      // There is no plan when nothing can be loaded in this direction.
      const plan = planEdgeRequest(runtime, state, direction)
      const page = plan && await fetchEdgePage(context, plan, direction)
      if (!page)
        return false
      const mode = direction === 'before' ? 'prepend' : 'append'
      // Reads the segment after the wait, because a prefetch may have extended it meanwhile. The
      // merge can drop pages at the other end to keep the limits.
      mergePages(mergeContactPageKeys(state.segment.pageKeys, page.key, mode, runtime.pageCache, segmentLimits), mode)
      persistAndPrefetch()
      return true
    }

    const loadBefore = () => loadEdge('before')
    const loadAfter = () => loadEdge('after')

    // `mode` tells which end has grown, which matters for choosing the active letter.
    function mergePages(pageKeys: string[], mode: 'append' | 'prepend') {
      const segment = buildSegment(runtime, pageKeys)
      mutations.MERGE_SEGMENT(state, { segment, activeLetter: chooseActiveLetter(segment, state.activeLetter, mode) })
    }

    /** Caches the pages before and after the segment, and extends the segment forward up to its limits. */
    async function prefetchAdjacent(): Promise<boolean> {
      // Remembers what the requests are made for, to compare it after the wait.
      const { uid, generation, revision, intentId, segment } = state
      if (!state.visible || !uid || !revision)
        return false
      // Only the page after the segment is used further. The one before it just stays in the
      // cache, as adding it would move the rows on screen.
      const [, after] = await Promise.all((['before', 'after'] as const).map((direction) => {
        const plan = planEdgeRequest(runtime, state, direction)
        return plan && fetchPage(context, { ...plan, lane: 'prefetch', intentId })
      }))
      // Another member, list, selection or segment makes the merge obsolete; the pages have been
      // fetched all the same.
      const isSame = state.visible && state.uid === uid && state.generation === generation && state.revision === revision && state.intentId === intentId && state.segment === segment
      if (!after || !isSame || segment.contactCount >= CONTACTS_RENDER_SEGMENT_CONTACTS)
        return true
      const keys = mergeContactPageKeys(segment.pageKeys, after.key, 'append', runtime.pageCache, segmentLimits)
      // Merging may drop pages at the front to stay within the limits, which is fine when the
      // member scrolls but not in the background. From pages 1 and 2, the result 1, 2, 3 is
      // accepted and 2, 3 is not.
      const hasGrown = keys.length > segment.pageKeys.length && segment.pageKeys.every((key, at) => key === keys[at])
      // A page without contacts mustn't count as growth.
      if (hasGrown && buildSegment(runtime, keys).contactCount > segment.contactCount) {
        mergePages(keys, 'append')
        // Continues with the next page. With 1000 friends in pages of 200, 500 and 300, the
        // segment grows from 200 to 700 to 1000. Each round adds a page, so the rounds come to an
        // end.
        if (keys.length < CONTACTS_RENDER_SEGMENT_PAGES)
          prefetchAdjacent().catch(() => {})
      }
      return true
    }

    function runtimeMetrics() {
      const { bytes, maxBytes, maxPages } = runtime.pageCacheState
      const requests = runtime.scheduler.snapshot()
      // Turns all rendered rows into JSON to measure them, so each call costs more the longer the
      // segment is.
      return {
        segmentBytes: utf8ByteLength(JSON.stringify(state.renderRows)),
        segmentPageCount: state.segment.pageKeys.length,
        segmentContactCount: state.segment.contactCount,
        cacheBytes: bytes,
        cachePages: runtime.pageCache.size,
        cacheMaxBytes: maxBytes,
        cacheMaxPages: maxPages,
        requestCount: requests.started,
        completedRequestCount: requests.completed,
        failedRequestCount: requests.failed,
        concurrentRequestCount: requests.active,
        maxConcurrentRequestCount: requests.maxActive,
        inflightRequestCount: requests.inflight,
        queuedCriticalRequestCount: requests.queuedCritical,
        queuedPrefetchRequestCount: requests.queuedPrefetch,
      }
    }

    // toRefs keeps every field linked to `state`, so what the mutations write shows up in the
    // store. runtimeMetrics is a computed value that holds a function: callers write
    // `runtimeMetrics()` and get fresh numbers each time.
    return {
      ...toRefs(state),
      manifest: computed(() => manifestOf(state)),
      activeSegment: computed(() => state.renderRows),
      nonEmptyLetters: computed(() => state.buckets.map(({ l }) => l)),
      canLoadBefore: computed(() => state.segment.hasBefore || canLoad('before')),
      canLoadAfter: computed(() => state.segment.hasAfter || canLoad('after')),
      isReady: computed(() => state.revision !== '' && (!state.total || state.renderRows.length > 0)),
      runtimeMetrics: computed(() => runtimeMetrics),
      accountChanged,
      logout,
      bootstrap,
      enter,
      onShow,
      refresh,
      revalidate,
      hide,
      unload: hide,
      invalidate,
      selectLetter,
      loadBefore,
      loadAfter,
      prefetchAdjacent,
      // For debugging in the browser's console.
      _debugRestoreCache: () => restoreFromCache(context),
      _debugFetchPage: (request: PageRequest) => fetchPage(context, request),
    }
  })
}

/**
 * These four maps are created once per module load and handed to the app's own store below. Stores
 * from other createContactsModule() calls don't get them unless they are passed in.
 */
export const pageCache: ContactsRuntime['pageCache'] = new Map()
export const inflight: ContactsRuntime['inflight'] = new Map()
export const requestQueue: ContactsRuntime['requestQueue'] = new Map()
export const storageQueue: ContactsRuntime['storageQueue'] = new Map()

export const useContactsDirectory = createContactsModule({ pageCache, inflight, requestQueue, storageQueue })
