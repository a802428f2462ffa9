import { CONTACTS_MEMORY_CACHE_MAX_BYTES, CONTACTS_MEMORY_CACHE_MAX_PAGES, type MemoryPageCache, trimPageCache } from './memoryCache'
import { type CacheOptions, ContactsPersistentCache, type ContactsStorageAdapter } from './persistentCache'
import type { ContactPage } from './contactsDirectory.dto'
import { apiGet, cancelledRequest, isRetriableError } from './requests'
import { type ContactsLane, type ContactsScheduledTask, ContactsRequestScheduler } from './scheduler'
import { type ContactsState, mutations } from './state'

/** milliseconds before a question is asked again that didn't get through */
export const CONTACTS_RETRY_DELAYS = [200, 500, 1000]

/** What a step was begun for: once it has waited, it must find out whether that still counts. */
export interface RequestOwner {
  uid: number
  generation: number
  /** empty when any will do */
  revision: string
  intentId: number
  requestId: number
  /** Of those with the same scope only the newest counts. */
  scope: string
  /** It counts whatever letter was chosen meanwhile. */
  intentIndependent: boolean
}

type Timer = ReturnType<typeof setTimeout>

/** What the directory needs beside its state. */
export interface ContactsRuntime extends MemoryPageCache {
  inflight: Map<string, Promise<unknown>>
  requestQueue: Map<string, ContactsScheduledTask<RequestOwner>>
  /** by uid, the last of the writes that follow one another */
  storageQueue: Map<string, Promise<unknown>>
  /** pages that have come and aren't on the phone's disk yet */
  unsavedPages: Map<string, ContactPage>
  cache: ContactsPersistentCache
  apiGet: typeof apiGet
  delay: (milliseconds: number) => Promise<unknown>
  visibleTimer?: Timer
  /** the page that shows the list, empty for none */
  activeLifecycleOwner: string
  /** the letter that the member chose or came to: the directory itself may have run ahead */
  placeLetter: string
  requestSequence: number
  /** by scope, the newest request */
  requestOwners: Map<string, number>
  scheduler: ContactsRequestScheduler<RequestOwner>
}

export interface ContactsRuntimeOptions extends Partial<Pick<ContactsRuntime, 'pageCache' | 'inflight' | 'requestQueue' | 'storageQueue' | 'cache' | 'apiGet' | 'delay' | 'now' | 'scheduler'>> {
  memoryCacheMaxPages?: number
  memoryCacheMaxBytes?: number
  /** what the persistent cache is made with, unless `cache` is given */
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
    delay: options.delay ?? (milliseconds => new Promise(resolve => setTimeout(resolve, milliseconds))),
    now: options.now ?? Date.now,
    activeLifecycleOwner: '',
    placeLetter: '',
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

/** Who asks for what is asked for already takes part in that. */
export function networkOwner(runtime: ContactsRuntime, state: ContactsState, requestKey: string, options: OwnerOptions = {}): RequestOwner {
  return runtime.requestQueue.get(requestKey)?.owner
    ?? takeRequestOwner(runtime, state, `network:${requestKey}`, { ...options, intentIndependent: true })
}

/** Nothing that is under way for the member counts any more; with 0, for anybody. */
export function cancelContactsWork(runtime: ContactsRuntime, uid: number) {
  runtime.scheduler.cancel(({ owner }) => !uid || !owner || owner.uid === uid)
  runtime.requestOwners.clear()
  clearTimeout(runtime.visibleTimer)
  runtime.visibleTimer = undefined
}

interface Context {
  runtime: ContactsRuntime
  state: ContactsState
}

/** Tries again what didn't get through, and tells so while the member waits for it. */
export async function runWithRetry<T>({ runtime, state }: Context, owner: RequestOwner, lane: ContactsLane, attempt: (count: number) => Promise<T>): Promise<T> {
  const tell = (count: number) => {
    if (lane === 'critical' && isOwnerCurrent(runtime, state, owner))
      mutations.SET_RETRY(state, { visible: count > 0, attempt: count })
  }
  for (let count = 0; ; count++) {
    if (!isOwnerCurrent(runtime, state, owner))
      throw cancelledRequest()
    try {
      const answer = await attempt(count)
      tell(0)
      return answer
    }
    catch (error) {
      const pause = CONTACTS_RETRY_DELAYS[count]
      if (pause === undefined || !isRetriableError(error))
        throw error
      tell(count + 1)
      await runtime.delay(pause)
    }
  }
}

/** Writes of one member follow one another, whatever becomes of them. */
export function queueStorageWork<T>({ storageQueue }: ContactsRuntime, uid: number, work: () => Promise<T>): Promise<T> {
  const key = String(uid)
  const task = (storageQueue.get(key) ?? Promise.resolve()).then(work, work)
  storageQueue.set(key, task)
  const leave = () => {
    if (storageQueue.get(key) === task)
      storageQueue.delete(key)
  }
  task.then(leave, leave)
  return task
}
