import { computed, reactive } from 'vue'
import { core } from '@/core'
import { decoded } from '@/platform/decoded'
import { download, openDocument, saveFile as saveToPhone } from '@/platform/files'
import { keepFile, keptFile, removeKeptFile } from '@/platform/keptFiles'
import { newId } from '@/platform/newId'
import { downIcon, kindOfFile, nameIn, withEnding } from './fileNames'

export const states = { running: 0, arrived: 1, saving: 2, failed: 3 } as const

/** A download that runs, or has failed. */
export interface DownloadRecord {
  id: string
  /** percent */
  progress: number
  /** one of `states` */
  status: number
  /** bytes, as far as the server has told */
  size: number
  src: string
  name: string
  icon: string
}

export interface SavedFileRecord {
  /** what the phone keeps the file under */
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

/** The list lies with its files, since a new configuration clears the rest of the storage. */
const key = 'DownloadFileStorage'

/*
 * There is one list, whatever pages show it: a download goes on when its page is closed, and is still told by its id
 * when others have left the list.
 */
const lists = reactive<Storage>({ downs: [], files: [] })
const tasks = new Map<string, AbortController>()
let reading: Promise<void> | undefined

export const downs = computed(() => lists.downs)
export const files = computed(() => lists.files)

/** What ran when the app was closed has ended with it. */
const restored = (record: DownloadRecord): DownloadRecord => record.status === states.failed ? record : { ...record, status: states.failed }

export function readLists(): Promise<void> {
  reading ??= keptFile(key).then(async (kept) => {
    const { downs, files }: Storage = kept ? JSON.parse(await kept.file.text()) as Storage : { downs: [], files: [] }
    lists.downs = downs.map(restored)
    lists.files = files
  })
  return reading
}

const store = () => keepFile(key, new Blob([JSON.stringify(lists)]))
  .catch(error => console.error('The list of downloads was not stored:', error))

/** Only what lies on the web; nothing of this page or of the phone. */
export const isDownloadable = (address: string) => /^https?:\/\/[^/]/i.test(address)

export async function saveFile(address: string, given = '') {
  if (!isDownloadable(address)) {
    core.toast('文件地址无效')
    return
  }
  await readLists()
  const name = given || decoded(nameIn(address))
  const id = newId()
  lists.downs.push({ id, progress: 0, status: states.running, size: 0, src: address, name, icon: downIcon(name) })
  await downloadFile(id)
}

/** Starts a download, or tries it again. */
export async function downloadFile(id: string) {
  const record = lists.downs.find(record => record.id === id)
  if (!record || tasks.has(id))
    return
  const task = new AbortController()
  tasks.set(id, task)
  Object.assign(record, { status: states.running, progress: 0 })
  void store()
  try {
    const file = await download(record.src, {
      signal: task.signal,
      onProgress(bytes, total) {
        record.size = total || bytes
        record.progress = total ? Math.min(100, Math.floor(bytes / total * 100)) : 0
        if (record.progress === 100)
          record.status = states.arrived
      },
    })
    await keep(record, file)
  }
  catch (error) {
    // Whoever cancelled it knows.
    if (!task.signal.aborted) {
      console.error('A download failed:', error)
      core.toast(record.status === states.saving ? '文件保存失败' : '下载失败')
    }
    if (record.status !== states.saving)
      record.status = states.failed
  }
  finally {
    tasks.delete(id)
    void store()
  }
}

async function keep(record: DownloadRecord, file: Blob) {
  const { id, src } = record
  const name = withEnding(record.name, file)
  record.status = states.saving
  await keepFile(id, file, name)
  // It may have been taken off the list meanwhile.
  if (!lists.downs.some(other => other.id === id)) {
    await removeKeptFile(id)
    return
  }
  // Pictures and videos also go where the phone's album finds them.
  const isAlbum = ['image', 'video'].includes(kindOfFile(file, name, src))
  if (isAlbum)
    await saveToPhone(file, name)
  lists.files.unshift({ filePath: id, name, src, size: file.size, createAt: Math.floor(Date.now() / 1000), icon: downIcon(name) })
  lists.downs = lists.downs.filter(other => other.id !== id)
  core.toast(`文件已保存到${isAlbum ? '相册' : '文件管理'}`)
}

export function downloadAbort(id: string) {
  tasks.get(id)?.abort()
}

/** Nothing that came from the web runs here: what isn't a document, a picture or a film only goes to the phone's files. */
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

/** Takes records off the lists, by their ids; with `withFiles` the files go too. */
export async function downClear(ids: ReadonlySet<string>, withFiles: boolean) {
  ids.forEach(downloadAbort)
  lists.downs = lists.downs.filter(({ id }) => !ids.has(id))
  lists.files = lists.files.filter(({ filePath }) => !ids.has(filePath))
  if (withFiles)
    await Promise.all([...ids].map(removeKeptFile))
  await store()
}
