import { createStore, del, delMany, get, keys, set, type UseStore } from 'idb-keyval'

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
  await set(id, { file, name, createdAt: Date.now() } satisfies KeptFile, store())
}

export const keptFile = async (id: string): Promise<KeptFile | undefined> => get(id, store())
export const removeKeptFile = async (id: string): Promise<void> => del(id, store())

export async function removeKeptFiles(match: (id: string) => boolean): Promise<void> {
  await delMany((await keys<string>(store())).filter(match), store())
}
