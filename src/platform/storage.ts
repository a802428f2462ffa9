import { createStore, entries, promisifyRequest, type UseStore } from 'idb-keyval'

/**
 * All values in memory as JSON text. Reading and writing thereby copy them, and reactive records are stored like plain
 * ones.
 */
const mirror = new Map<string, string>()

/** Undefined until the database is open, and permanently in browsers without one: values then last until the app closes. */
let disk: UseStore | undefined
let batch: { keys: Set<string>, written: Promise<void> } | undefined

const sharedKeys = new Set<(key: string) => boolean>()
/** Tells the app's other tabs in this browser about changed values of shared keys. */
const tabs = typeof BroadcastChannel === 'undefined' ? undefined : new BroadcastChannel('app-storage')
tabs?.addEventListener('message', ({ data }: MessageEvent<{ key: string, text?: string }>) => remember(data.key, data.text))

function remember(key: string, text: string | undefined) {
  if (text === undefined)
    mirror.delete(key)
  else
    mirror.set(key, text)
}

/**
 * Names keys whose changes reach the memory of the other tabs as well. A tab would otherwise go on with the values of
 * its start, and overwrite newer ones.
 */
export function shareInTabs(match: (key: string) => boolean) {
  sharedKeys.add(match)
}

/** Loads what the device holds; to be awaited before anything reads. */
export async function openStorage(): Promise<void> {
  try {
    const store = createStore('app-storage', 'values')
    for (const [key, text] of await entries<string, string>(store)) {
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
  return disk('readwrite', (store) => {
    for (const key of keys) {
      const text = mirror.get(key)
      if (text === undefined)
        store.delete(key)
      else
        store.put(text, key)
    }
    const done = promisifyRequest(store.transaction)
    // An explicit commit also survives a reload right afterwards.
    store.transaction.commit()
    return done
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

function change(key: string, value: unknown): Promise<void> {
  const text = JSON.stringify(value) as string | undefined
  remember(key, text)
  if ([...sharedKeys].some(match => match(key)))
    tabs?.postMessage({ key, text })
  return schedule(key)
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

  clear(): void {
    for (const key of storage.keys())
      storage.remove(key)
  },

  keys(): string[] {
    return [...mirror.keys()]
  },
}
