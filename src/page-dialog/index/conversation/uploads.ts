import { shallowReactive } from 'vue'
import { core } from '@/core'
import { CallFailed } from '@/core/callFailed'
import { type OutboxMessage, changeInOutbox, outboxFileKey } from '@/core/outbox'
import { keepFile, keptFile } from '@/platform/keptFiles'
import { compressPicture } from '@/platform/pictures'
import { isOffline } from '@/utils/connection'
import { MAX_ATTEMPTS, stop } from './delivery'

/** The files of a message in this tab's memory. Their addresses are only valid here, and until the app restarts. */
export interface LocalFiles {
  file: Blob
  address: string
  poster?: { file: Blob, address: string }
  /** id of the page on which the member has sent them last; absent after a restart */
  page?: number
  /** the phone couldn't save them */
  isUnstored?: boolean
}

/** By the ids of their messages. */
export const localFiles = shallowReactive(new Map<string, LocalFiles>())
/** How much of a message's file has been uploaded, in percent. */
export const uploadProgress = shallowReactive(new Map<string, number>())

/** Keeps the files until their message is sent, even when the app is restarted. */
export function keepFiles(id: string, files: LocalFiles) {
  localFiles.set(id, files)
  Promise.all([files.poster && keepFile(outboxFileKey(id, 'poster'), files.poster.file), keepFile(outboxFileKey(id, 'file'), files.file)])
    .catch((error) => {
      console.warn('The file is lost when the app closes, because it could not be saved:', error)
      if (localFiles.has(id))
        localFiles.set(id, { ...files, isUnstored: true })
    })
}

const withAddress = (file: Blob) => ({ file, address: URL.createObjectURL(file) })

/** Reads the files of a message that was written in another tab or before a restart. */
async function filesOf(id: string): Promise<LocalFiles | undefined> {
  if (!localFiles.has(id)) {
    const [kept, poster] = await Promise.all((['file', 'poster'] as const).map(part => keptFile(outboxFileKey(id, part)).catch(() => undefined)))
    if (kept && !localFiles.has(id))
      localFiles.set(id, { ...withAddress(kept.file), poster: poster && withAddress(poster.file) })
  }
  return localFiles.get(id)
}

/** Keeps the files in memory in step with the outbox. */
export function followFiles(messages: OutboxMessage[], before: OutboxMessage[] = []) {
  messages.forEach(({ id, medium }) => medium && void filesOf(id))
  for (const { id } of before.filter(gone => !messages.some(({ id }) => id === gone.id))) {
    localFiles.delete(id)
    uploadProgress.delete(id)
  }
}

/** Uploads the file of a held message. Throws when the server can't be reached. */
export async function uploadFileOf(message: OutboxMessage, signal: AbortSignal): Promise<void> {
  const { id, body, medium: { type, fields, compress } = {}, attempts = 0, failures } = message
  try {
    const files = await filesOf(id)
    if (!files) {
      core.toast('文件已失效，请重新选择')
      throw new CallFailed('upload')
    }
    const options = { mask: false, quiet: failures > 0 || isOffline(), signal, page: files.page ?? 0 }
    const poster = files.poster && await core.upload(files.poster.file, { ...options, fields })
    const file = compress ? await compressPicture(files.file as File, compress) : files.file
    const { path, vid = 0 } = await core.upload(file, { ...options, type, fields: { ...fields, poster: poster?.path }, onProgress: percent => uploadProgress.set(id, percent) })
    await changeInOutbox(id, () => ({ body: { ...body, message: path, vid }, attempts: 0, failures: 0, failed: false }))
  }
  catch (error) {
    uploadProgress.delete(id)
    if (!(error instanceof CallFailed))
      console.error('The file of a message was not uploaded:', error)
    if (!(error instanceof CallFailed) || error.reason === 'upload' || attempts + 1 >= MAX_ATTEMPTS)
      return void await stop(id)
    await changeInOutbox(id, () => ({ attempts: attempts + Number(!isOffline()) }))
    throw error
  }
}
