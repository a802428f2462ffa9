import { computed, reactive } from 'vue'
import { core } from '@/core'
import { savedMessage } from '@/platform/album'
import { decoded } from '@/platform/decoded'
import { download, openDocument, saveFile as saveToPhone } from '@/platform/files'
import { keepFile, keptFile, removeKeptFile } from '@/platform/keptFiles'
import { newId } from '@/platform/newId'
import { onAccountChange } from '@/store/accountChange'
import { downIcon, kindOfFile, nameInPath, withExtension } from './fileNames'

export const downloadStates = { running: 0, arrived: 1, saving: 2, failed: 3 } as const

/** A running or failed download. */
export interface DownloadRecord {
  id: string
  /** percent */
  progress: number
  /** one of `downloadStates` */
  status: number
  /** bytes; those received so far if the server doesn't tell the total */
  size: number
  src: string
  name: string
  icon: string
}

export interface SavedFileRecord {
  /** key of the stored file */
  filePath: string
  name: string
  src: string
  size: number
  /** seconds; a text in older records */
  createAt: number | string
  icon: string
}

interface Storage {
  downs: DownloadRecord[]
  files: SavedFileRecord[]
}

/** Storage key of the list. It is stored with the files, since a new configuration clears the other storage. */
const STORAGE_KEY = 'DownloadFileStorage'

// All pages share one list, and a download continues when its page is closed.
const lists = reactive<Storage>({ downs: [], files: [] })
const tasks = new Map<string, AbortController>()
let reading: Promise<void> | undefined

// The files themselves go with the rest of the member's storage.
let owner = core.userinfo.uid
onAccountChange((uid) => {
  if (owner && owner !== uid) {
    tasks.forEach(task => task.abort())
    Object.assign(lists, { downs: [], files: [] })
    reading = undefined
  }
  owner = uid
})

export const downs = computed(() => lists.downs)
export const files = computed(() => lists.files)

/** Downloads that were running when the app was closed count as failed. */
const restored = (record: DownloadRecord): DownloadRecord => record.status === downloadStates.failed ? record : { ...record, status: downloadStates.failed }

export function readLists(): Promise<void> {
  reading ??= keptFile(STORAGE_KEY).then(async (kept) => {
    const { downs, files }: Storage = kept ? JSON.parse(await kept.file.text()) as Storage : { downs: [], files: [] }
    lists.downs = downs.map(restored)
    lists.files = files
  })
  return reading
}

const store = () => keepFile(STORAGE_KEY, new Blob([JSON.stringify(lists)]))
  .catch(error => console.error('The list of downloads was not stored:', error))

/** Only web addresses, so no scripts and no local files. */
export const isDownloadable = (address: string) => /^https?:\/\/[^/]/i.test(address)

export async function saveFile(address: string, given = '') {
  if (!isDownloadable(address)) {
    core.toast('文件地址无效')
    return
  }
  await readLists()
  const name = given || decoded(nameInPath(address))
  const id = newId()
  lists.downs.push({ id, progress: 0, status: downloadStates.running, size: 0, src: address, name, icon: downIcon(name) })
  await downloadFile(id)
}

/** Starts or retries a download. */
export async function downloadFile(id: string) {
  const record = lists.downs.find(record => record.id === id)
  if (!record || tasks.has(id))
    return
  const task = new AbortController()
  tasks.set(id, task)
  Object.assign(record, { status: downloadStates.running, progress: 0 })
  void store()
  try {
    const file = await download(record.src, {
      signal: task.signal,
      onProgress(bytes, total) {
        record.size = total || bytes
        record.progress = total ? Math.min(100, Math.floor(bytes / total * 100)) : 0
        if (record.progress === 100)
          record.status = downloadStates.arrived
      },
    })
    await keep(record, file)
  }
  catch (error) {
    // A download that the member cancelled needs no message.
    if (!task.signal.aborted) {
      console.error('A download failed:', error)
      core.toast(record.status === downloadStates.saving ? '文件保存失败' : '下载失败')
    }
    if (record.status !== downloadStates.saving)
      record.status = downloadStates.failed
  }
  finally {
    tasks.delete(id)
    void store()
  }
}

async function keep(record: DownloadRecord, file: Blob) {
  const { id, src } = record
  const name = withExtension(record.name, file)
  record.status = downloadStates.saving
  await keepFile(id, file, name)
  // The member may have removed the download meanwhile, or signed out.
  const isListed = () => lists.downs.some(other => other.id === id)
  // Pictures and videos are also saved to the phone's album.
  const isAlbum = ['image', 'video'].includes(kindOfFile(file, name, src))
  if (isAlbum && isListed())
    await saveToPhone(file, name)
  if (!isListed()) {
    await removeKeptFile(id)
    return
  }
  lists.files.unshift({ filePath: id, name, src, size: file.size, createAt: Math.floor(Date.now() / 1000), icon: downIcon(name) })
  lists.downs = lists.downs.filter(other => other.id !== id)
  core.toast(isAlbum ? savedMessage('文件已保存到相册') : '文件已保存到文件管理')
}

export function downloadAbort(id: string) {
  tasks.get(id)?.abort()
}

/** Opens documents, pictures and videos. Other files are only saved to the phone, so that nothing downloaded runs here. */
export async function openFile({ filePath, name }: SavedFileRecord) {
  const kept = await keptFile(filePath)
  if (!kept) {
    core.toast('文件打开失败，可能已被删除')
    return
  }
  const address = URL.createObjectURL(kept.file)
  try {
    if (!await openDocument(address, name))
      await saveToPhone(new Blob([kept.file], { type: 'application/octet-stream' }), name)
  }
  catch (error) {
    console.error('A file was not opened:', error)
    core.toast('文件打开失败，可能已被删除')
  }
  finally {
    URL.revokeObjectURL(address)
  }
}

/** Removes records by their ids. With `withFiles`, it also deletes the files. */
export async function downClear(ids: ReadonlySet<string>, withFiles: boolean) {
  ids.forEach(downloadAbort)
  lists.downs = lists.downs.filter(({ id }) => !ids.has(id))
  lists.files = lists.files.filter(({ filePath }) => !ids.has(filePath))
  if (withFiles)
    await Promise.all([...ids].map(removeKeptFile))
  await store()
}
