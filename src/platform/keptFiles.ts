import { createStore, get, type UseStore } from 'idb-keyval'
import { interruptible, writeOnly } from './transactions'

/** Files that stay on the phone until the app removes them or the browser clears its storage. */
interface KeptFile {
  file: Blob
  name: string
  /** milliseconds */
  createdAt: number
}

let opened: UseStore | undefined
const store = () => opened ??= createStore('app-files', 'files')

/** Rejects when the phone is full. */
export async function keepFile(id: string, file: Blob, name = ''): Promise<void> {
  await writeOnly(store(), files => files.put({ file, name, createdAt: Date.now() } satisfies KeptFile, id))
}

export const keptFile = async (id: string): Promise<KeptFile | undefined> => get(id, interruptible(store()))
export const removeKeptFile = async (id: string): Promise<void> => writeOnly(store(), files => files.delete(id))

export const clearKeptFiles = async (): Promise<void> => writeOnly(store(), files => files.clear())
