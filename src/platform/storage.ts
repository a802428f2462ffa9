import { createStore, entries, promisifyRequest, type UseStore } from 'idb-keyval'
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

interface SharedChange {
  key: string
  text?: string
  /** changes an existing value, so it mustn't bring back one that this tab has just removed */
  isUpdate?: boolean
}

const sharedKeys = new Map<(key: string) => boolean, (() => void) | undefined>()
/** Tells the app's other tabs in this browser about changed values of shared keys. */
const tabs = typeof BroadcastChannel === 'undefined' ? undefined : new BroadcastChannel('app-storage')
tabs?.addEventListener('message', ({ data }: MessageEvent<SharedChange>) => remember(data))

function remember({ key, text, isUpdate }: SharedChange) {
  if (text === undefined)
    mirror.delete(key)
  else if (!isUpdate || mirror.has(key))
    mirror.set(key, text)
  sharedKeys.forEach((onChange, match) => match(key) && onChange?.())
}

function tellTabs(change: SharedChange) {
  if ([...sharedKeys.keys()].some(match => match(change.key)))
    tabs?.postMessage(change)
}

/**
 * Names keys whose changes reach the memory of the other tabs as well. A tab would otherwise go on with the values of
 * its start, and overwrite newer ones. `onChange` is called after each change, in whichever tab it was made.
 */
export function shareInTabs(match: (key: string) => boolean, onChange?: () => void) {
  sharedKeys.set(match, onChange)
}

/** Loads what the device holds; to be awaited before anything reads. */
export async function openStorage(): Promise<void> {
  try {
    const store = createStore('app-storage', 'values')
    for (const [key, text] of await entries<string, string>(interruptible(store))) {
      if (!mirror.has(key))
        mirror.set(key, text)
    }
    disk = store
  }
  catch (error) {
    console.warn('No storage on this device, values last until the app closes:', error)
  }
}

/** Writes the current values, so that an older value can't overwrite a newer one. */
function write(keys: Iterable<string>): Promise<void> {
  if (!disk)
    return Promise.resolve()
  return writeOnly(disk, (store) => {
    for (const key of keys) {
      const text = mirror.get(key)
      if (text === undefined)
        store.delete(key)
      else
        store.put(text, key)
    }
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
  writes.set(key, written.then(() => true, () => false))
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

  /**
   * Changes a created value so that no other tab can come between reading and writing it; undefined removes it. Gives the
   * new value.
   */
  async update<T>(key: string, update: (value: T) => T | undefined): Promise<T | undefined> {
    const changed = (text?: string) => text && JSON.stringify(update(JSON.parse(text) as T)) as string | undefined
    const isOnDisk = await writes.get(key) ?? true
    const stored = isOnDisk && disk && await interruptible(disk)('readwrite', store => rewrite(store, key, changed)).then(text => ({ key, text, isUpdate: true }), logFailure(key))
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

  /** Removes the keys that only other tabs know, because they have written them since this one started. */
  async removeUnknown(): Promise<void> {
    if (!disk)
      return
    await writeOnly(disk, (store) => {
      store.clear()
      mirror.forEach((text, key) => store.put(text, key))
    })
  },

  clear(): void {
    for (const key of storage.keys())
      storage.remove(key)
  },

  keys(): string[] {
    return [...mirror.keys()]
  },
}
