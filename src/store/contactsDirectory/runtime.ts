import { promiseTimeout, useTimeoutFn } from '@vueuse/core'
import type { ContactPage } from './contactsDirectory.dto'
import { CONTACTS_MEMORY_CACHE_MAX_BYTES, CONTACTS_MEMORY_CACHE_MAX_PAGES, type MemoryPageCache, trimPageCache } from './memoryCache'
import { type CacheOptions, ContactsPersistentCache, type ContactsStorageAdapter } from './persistentCache'
import { apiGet, cancelledRequest, isRetriableError } from './requests'
import { type ContactsLane, type ContactsScheduledTask, ContactsRequestScheduler } from './scheduler'
import { type ContactsState, mutations } from './state'

/** ms before each retry of a failed request */
export const CONTACTS_RETRY_DELAYS = [200, 500, 1000]
/** ms between two checks for changes while the list is visible */
export const CONTACTS_VISIBLE_REVALIDATE_MS = 60_000

/** The circumstances in which asynchronous work started. `isOwnerCurrent` tells whether its result is still needed. */
export interface RequestOwner {
  uid: number
  generation: number
  /** empty if any revision is accepted */
  revision: string
  intentId: number
  requestId: number
  /** A newer owner with the same scope supersedes this one. */
  scope: string
  /** The result is still needed after the member has selected another letter. */
  intentIndependent: boolean
}

/** The caches, queues and timers of the directory, which aren't part of its reactive state. */
export interface ContactsRuntime extends MemoryPageCache {
  inflight: Map<string, Promise<unknown>>
  requestQueue: Map<string, ContactsScheduledTask<RequestOwner>>
  /** the last queued write, by uid */
  storageQueue: Map<string, Promise<unknown>>
  /** loaded pages that aren't stored yet, by page key */
  unsavedPages: Map<string, ContactPage>
  cache: ContactsPersistentCache
  apiGet: typeof apiGet
  delay: (milliseconds: number) => Promise<unknown>
  visibleTimer: { start: (run: () => void) => void, stop: () => void }
  /** the page that shows the list; empty if none does */
  activeLifecycleOwner: string
  /** the letter that the member selected or scrolled to; `activeLetter` may differ after a prefetch */
  chosenLetter: string
  requestSequence: number
  /** the id of the newest request, by scope */
  requestOwners: Map<string, number>
  scheduler: ContactsRequestScheduler<RequestOwner>
}

export interface ContactsRuntimeOptions extends Partial<Pick<ContactsRuntime, 'pageCache' | 'inflight' | 'requestQueue' | 'storageQueue' | 'cache' | 'apiGet' | 'delay' | 'now' | 'scheduler'>> {
  memoryCacheMaxPages?: number
  memoryCacheMaxBytes?: number
  /** for the persistent cache; ignored if `cache` is given */
  storage?: ContactsStorageAdapter
  cacheOptions?: CacheOptions
}

export function createContactsRuntime(options: ContactsRuntimeOptions = {}): ContactsRuntime {
  const { pageCache = new Map<string, ContactPage>(), inflight = new Map(), requestQueue = new Map() } = options
  const runtime: ContactsRuntime = {
    pageCache,
    pageCacheState: {
      maxPages: options.memoryCacheMaxPages || CONTACTS_MEMORY_CACHE_MAX_PAGES,
      maxBytes: options.memoryCacheMaxBytes || CONTACTS_MEMORY_CACHE_MAX_BYTES,
      bytes: 0,
      sequence: 0,
      entries: new Map(),
    },
    inflight,
    requestQueue,
    storageQueue: options.storageQueue ?? new Map(),
    unsavedPages: new Map(),
    cache: options.cache ?? new ContactsPersistentCache(options.storage, options.cacheOptions),
    apiGet: options.apiGet ?? apiGet,
    delay: options.delay ?? promiseTimeout,
    now: options.now ?? Date.now,
    visibleTimer: useTimeoutFn((run: () => void) => run(), CONTACTS_VISIBLE_REVALIDATE_MS, { immediate: false }),
    activeLifecycleOwner: '',
    chosenLetter: '',
    requestSequence: 0,
    requestOwners: new Map(),
    scheduler: options.scheduler ?? new ContactsRequestScheduler({ inflight, queue: requestQueue, maxTotal: 3, maxCritical: 1, maxPrefetch: 2 }),
  }
  trimPageCache(runtime)
  return runtime
}

type OwnerOptions = Partial<Pick<RequestOwner, 'revision' | 'intentId' | 'intentIndependent'>>

export function takeRequestOwner(runtime: ContactsRuntime, state: ContactsState, scope: string, options: OwnerOptions = {}): RequestOwner {
  const { uid, generation } = state
  const { revision = state.revision, intentId = state.intentId, intentIndependent = false } = options
  const requestId = ++runtime.requestSequence
  runtime.requestOwners.set(scope, requestId)
  return { uid, generation, revision, intentId, requestId, scope, intentIndependent }
}

export function isOwnerCurrent(runtime: ContactsRuntime, state: ContactsState, owner: RequestOwner, { intent = true, revision = true } = {}): boolean {
  return state.uid === owner.uid
    && state.generation === owner.generation
    && runtime.requestOwners.get(owner.scope) === owner.requestId
    && (owner.intentIndependent || !intent || state.intentId === owner.intentId)
    && (!revision || !owner.revision || state.revision === owner.revision)
}

/** Returns the owner of a pending request with the same key, since both callers share that request. */
export function networkOwner(runtime: ContactsRuntime, state: ContactsState, requestKey: string, options: OwnerOptions = {}): RequestOwner {
  return runtime.requestQueue.get(requestKey)?.owner
    ?? takeRequestOwner(runtime, state, `network:${requestKey}`, { ...options, intentIndependent: true })
}

/** Cancels all requests of a member, or those of all members if `uid` is 0. */
export function cancelContactsWork(runtime: ContactsRuntime, uid: number) {
  runtime.scheduler.cancel(({ owner }) => !uid || !owner || owner.uid === uid)
  runtime.requestOwners.clear()
  runtime.visibleTimer.stop()
}

interface Context {
  runtime: ContactsRuntime
  state: ContactsState
}

/** Retries after network errors. The state shows the retries of requests that the member is waiting for. */
export async function runWithRetry<T>({ runtime, state }: Context, owner: RequestOwner, lane: ContactsLane, attempt: (count: number) => Promise<T>): Promise<T> {
  const showRetry = (count: number) => {
    if (lane === 'critical' && isOwnerCurrent(runtime, state, owner))
      mutations.SET_RETRY(state, { visible: count > 0, attempt: count })
  }
  for (let count = 0; ; count++) {
    if (!isOwnerCurrent(runtime, state, owner))
      throw cancelledRequest()
    try {
      const result = await attempt(count)
      showRetry(0)
      return result
    }
    catch (error) {
      const delay = CONTACTS_RETRY_DELAYS[count]
      if (delay === undefined || !isRetriableError(error))
        throw error
      showRetry(count + 1)
      await runtime.delay(delay)
    }
  }
}

/** Runs the writes of a member one after the other, even if one of them fails. */
export function queueStorageWork<T>({ storageQueue }: ContactsRuntime, uid: number, work: () => Promise<T>): Promise<T> {
  const key = String(uid)
  const task = (storageQueue.get(key) ?? Promise.resolve()).then(work, work)
  storageQueue.set(key, task)
  const removeTask = () => {
    if (storageQueue.get(key) === task)
      storageQueue.delete(key)
  }
  task.then(removeTask, removeTask)
  return task
}
