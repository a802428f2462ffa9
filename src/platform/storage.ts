import { createStore, entries, get, promisifyRequest, type UseStore } from 'idb-keyval'
import { interruptible, writeOnly } from './transactions'

/**
 * All values in memory as JSON text. Reading and writing thereby copy them, and reactive records are stored like plain
 * ones.
 */
const mirror = new Map<string, string>()

/** Undefined until the database is open, and permanently in browsers without one: values then last until the app closes. */
let disk: UseStore | undefined
let batch: { keys: Set<string>, written: Promise<void> } | undefined
/** For each key that was written, whether its last value has reached the disk. */
const writes = new Map<string, Promise<boolean>>()

/*
 * The tabs of a browser share the disk, but a tab may still work for a session that another one has ended. Each session
 * therefore has a number. Once it has ended, its number is a key on the disk, which can't be added a second time: a
 * transaction that tries to do so first writes nothing. That takes no reading, and no code that a frozen tab would owe.
 */
const SESSION_KEYS = '\uFFFF'
const endedKey = (number: number) => SESSION_KEYS + number
/** holds the number of the present session */
const PRESENT_KEY = `${SESSION_KEYS}present`
/** the session that this tab works for */
let session = 0
/** the last one of this tab that was found to have ended; its values stay in memory only */
let endedSession: number | undefined
/** Settles when a session that this tab begins is on the disk. */
let beginning: Promise<unknown> | undefined
let onSessionEnd: (() => void) | undefined

interface SharedChange {
  session: number
  key: string
  text?: string
  /** changes an existing value, so it mustn't bring back one that this tab has just removed */
  isUpdate?: boolean
}

const sharedKeys = new Map<(key: string) => boolean, (() => void) | undefined>()
/** Tells the app's other tabs in this browser about changed values of shared keys. */
const tabs = typeof BroadcastChannel === 'undefined' ? undefined : new BroadcastChannel('app-storage')
tabs?.addEventListener('message', ({ data }: MessageEvent<SharedChange | 'new session'>) => {
  if (data === 'new session')
    onSessionEnd?.()
  else if (data.session === session)
    remember(data)
})

function remember({ key, text, isUpdate }: Omit<SharedChange, 'session'>) {
  if (text === undefined)
    mirror.delete(key)
  else if (!isUpdate || mirror.has(key))
    mirror.set(key, text)
  sharedKeys.forEach((onChange, match) => match(key) && onChange?.())
}

function tellTabs(change: Omit<SharedChange, 'session'>) {
  if ([...sharedKeys.keys()].some(match => match(change.key)))
    tabs?.postMessage({ ...change, session } satisfies SharedChange)
}

/**
 * Names keys whose changes reach the memory of the other tabs as well. A tab would otherwise go on with the values of
 * its start, and overwrite newer ones. `onChange` is called after each change, in whichever tab it was made.
 */
export function shareInTabs(match: (key: string) => boolean, onChange?: () => void) {
  sharedKeys.set(match, onChange)
}

/** Called when another tab has begun a session, so that this one can `followSession`. */
export function whenSessionEnds(callback: () => void) {
  onSessionEnd = callback
}

const stored = (store: UseStore) => entries<string, string>(interruptible(store))

function fill(values: [string, string][]) {
  for (const [key, text] of values) {
    if (key === PRESENT_KEY)
      session = Number(text)
    else if (!key.startsWith(SESSION_KEYS) && !mirror.has(key))
      mirror.set(key, text)
  }
}

/** Loads what the device holds; to be awaited before anything reads. */
export async function openStorage(): Promise<void> {
  try {
    const store = createStore('app-storage', 'values')
    fill(await stored(store))
    disk = store
  }
  catch (error) {
    console.warn('No storage on this device, values last until the app closes:', error)
  }
}

const hasDisk = () => !!disk && session !== endedSession

/** Lets a transaction fail if another tab has ended this one's session. */
function checkSession(store: IDBObjectStore) {
  const checked = session
  const added = store.add('true', endedKey(checked))
  added.onerror = () => {
    // A page that is left aborts its transactions, too.
    if (added.error?.name !== 'ConstraintError')
      return
    endedSession = checked
    onSessionEnd?.()
  }
  store.delete(endedKey(checked))
}

const presentSession = async (store: UseStore) => Number(await get<string>(PRESENT_KEY, interruptible(store)) ?? 0)

async function begin(previous: typeof beginning, isSignIn: boolean) {
  await previous
  if (!disk)
    return
  if (isSignIn)
    session = await presentSession(disk)
  const next = Date.now() + Math.random()
  await writeOnly(disk, (store) => {
    store.add('true', endedKey(session))
    store.delete(IDBKeyRange.upperBound(SESSION_KEYS, true))
    mirror.forEach((text, key) => store.put(text, key))
    store.put(String(next), PRESENT_KEY)
  })
  session = next
  tabs?.postMessage('new session')
}

/** Writes the current values, so that an older value can't overwrite a newer one. */
async function write(keys: Iterable<string>): Promise<void> {
  if (beginning)
    await beginning
  if (!disk || !hasDisk())
    return
  await writeOnly(disk, (store) => {
    checkSession(store)
    for (const key of keys) {
      const text = mirror.get(key)
      if (text === undefined)
        store.delete(key)
      else
        store.put(text, key)
    }
  }).catch((error) => {
    if (hasDisk())
      throw error
  })
}

/** Collects all writes of the same task in one transaction. */
function schedule(key: string): Promise<void> {
  if (!batch) {
    const keys = new Set<string>()
    const written = Promise.resolve().then(() => {
      batch = undefined
      return write(keys)
    })
    batch = { keys, written }
  }
  batch.keys.add(key)
  // One value that exceeds the quota fails the whole transaction, so each value is then written separately.
  return batch.written.catch(() => write([key]))
}

function change(key: string, value: unknown, isToldAtOnce = true): Promise<void> {
  const text = JSON.stringify(value) as string | undefined
  const written = schedule(key)
  writes.set(key, written.then(hasDisk, () => false))
  if (isToldAtOnce)
    tellTabs({ key, text })
  else
    written.then(() => tellTabs({ key, text }), () => {})
  remember({ key, text })
  return written
}

/** Reads, changes and writes a value in one transaction. */
function rewrite(store: IDBObjectStore, key: string, changed: (text?: string) => string | undefined): Promise<string | undefined> {
  let text: string | undefined
  checkSession(store)
  const read = store.get(key)
  read.onsuccess = () => {
    text = changed(read.result as string | undefined)
    if (text === undefined)
      store.delete(key)
    else
      store.put(text, key)
    store.transaction.commit()
  }
  return promisifyRequest(store.transaction).then(() => text)
}

function logFailure(key: string) {
  return (error: unknown) => console.warn(`"${key}" could not be stored:`, error)
}

export const storage = {
  get<T>(key: string): T | undefined {
    const text = mirror.get(key)
    return text === undefined ? undefined : JSON.parse(text) as T
  },

  /** Takes effect at once and is written to disk soon. */
  set(key: string, value: unknown): void {
    change(key, value).catch(logFailure(key))
  },

  /** As `set`, but resolves when the value is on disk, and rejects when the storage is full. */
  async save(key: string, value: unknown): Promise<void> {
    await change(key, value)
  },

  remove(key: string): void {
    change(key, undefined).catch(logFailure(key))
  },

  /** As `set`, for a value that tabs will `update`. They learn of it once it is on disk, where they will look for it. */
  create(key: string, value: unknown): void {
    change(key, value, false).catch(logFailure(key))
  },

  /** Whether the last change of a value has reached the disk, where it outlasts the app. */
  isStored: async (key: string): Promise<boolean> => await writes.get(key) ?? true,

  /**
   * Changes a created value so that no other tab can come between reading and writing it; undefined removes it. Gives the
   * new value.
   */
  async update<T>(key: string, update: (value: T) => T | undefined): Promise<T | undefined> {
    const changed = (text?: string) => text && JSON.stringify(update(JSON.parse(text) as T)) as string | undefined
    if (beginning)
      await beginning
    const isOnDisk = await writes.get(key) ?? true
    const stored = isOnDisk && disk && hasDisk() && await interruptible(disk)('readwrite', store => rewrite(store, key, changed)).then(text => ({ key, text, isUpdate: true }), logFailure(key))
    if (stored) {
      tellTabs(stored)
      remember(stored)
    }
    else {
      // Without a disk, or with a full one, this tab goes on by itself.
      const text = changed(mirror.get(key))
      storage.create(key, text && JSON.parse(text))
    }
    return storage.get<T>(key)
  },

  /**
   * Begins a session on this device, with nothing but the values that this tab knows. The other tabs write nothing more.
   * Rejects if one of them has begun a session since, unless the member has just signed in here.
   */
  async beginSession(isSignIn = false): Promise<void> {
    const begun = begin(beginning, isSignIn)
    beginning = begun.catch(() => {})
    await begun
  },

  /** A value of the session that another tab has begun since; undefined if there is none. */
  async ofNewSession<T>(key: string): Promise<T | undefined> {
    await beginning
    if (!disk || await presentSession(disk) === session)
      return undefined
    const text = await get<string>(key, interruptible(disk))
    return text && JSON.parse(text)
  },

  /** Goes on with the values of the session that another tab has begun. */
  async followSession(): Promise<void> {
    if (!disk)
      return
    const values = await stored(disk)
    mirror.clear()
    writes.clear()
    fill(values)
    sharedKeys.forEach(onChange => onChange?.())
  },

  clear(): void {
    for (const key of storage.keys())
      storage.remove(key)
  },

  keys(): string[] {
    return [...mirror.keys()]
  },
}
