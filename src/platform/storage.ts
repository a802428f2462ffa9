import { createStore, entries, promisifyRequest, type UseStore } from 'idb-keyval'

/** Every value as JSON text: reading and writing copy it, and reactive records are stored like plain ones. */
const mirror = new Map<string, string>()

/** Absent until the store is open, and for good where the browser has none: the app then works in memory. */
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

/** Always writes the values of this moment, so nothing older can land after something newer. */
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
    // Committed by hand, it also survives a reload that comes right after.
    store.transaction.commit()
    return done
  })
}

/** The writes of one step of the program share a transaction. */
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
  // A value that doesn't fit fails its whole transaction; the others then go through on their own.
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

  /** Counts at once and reaches the disk as soon as it can. */
  set(key: string, value: unknown): void {
    change(key, value).catch(logFailure(key))
  },

  /** As `set`; settles with the disk, and rejects when the store is full. */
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
