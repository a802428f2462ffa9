import { core } from '@/core'
import { CallFailed } from '@/core/callFailed'
import type { UploadResult } from '@/core/uploads.dto'
import { emit } from '@/platform/events'
import { keepFile, keptFile, removeKeptFile } from '@/platform/keptFiles'
import { type CompressOptions, compressPicture } from '@/platform/pictures'
import type { ChatMessage } from '@/shared/chat'

/** How the file of a message is uploaded. */
export interface MediaUpload {
  type: 'image' | 'video' | 'audio'
  /** fields that go with the file */
  fields?: Record<string, unknown>
  /** how a picture is compressed first; absent to upload it unchanged */
  compress?: CompressOptions
  /** the local address of a video's poster */
  poster?: string
}

declare module '@/platform/events' {
  interface AppEvents {
    /** How much of a message's file has been uploaded, in percent. */
    ChatUploadProgress: { id: ChatMessage['id'], percent: number }
  }
}

/** More would slow down the app's other requests. */
const MAX_PARALLEL_UPLOADS = 3

const files = new Map<ChatMessage['id'], Blob>()
const abortControllers = new Map<ChatMessage['id'], AbortController>()
const waitingUploads: (() => void)[] = []
let running = 0

const fileKey = (id: ChatMessage['id']) => `chat-${id}`

/** Keeps a file until its message is sent, even when the app is restarted. */
export function storeMediaFile(id: ChatMessage['id'], file: Blob) {
  files.set(id, file)
  keepFile(fileKey(id), file).catch(error => console.warn('The file is lost when the app closes, because it could not be saved:', error))
}

/** Called when the message is sent or deleted. Aborts a running upload. */
export function removeMediaFile(id: ChatMessage['id']) {
  abortControllers.get(id)?.abort()
  files.delete(id)
  removeKeptFile(fileKey(id)).catch(() => {})
}

async function storedMediaFile(id: ChatMessage['id']): Promise<Blob | undefined> {
  return files.get(id) ?? (await keptFile(fileKey(id)).catch(() => undefined))?.file
}

async function whenSlotIsFree<Result>(work: () => Promise<Result>): Promise<Result> {
  if (running >= MAX_PARALLEL_UPLOADS)
    await new Promise<void>(go => waitingUploads.push(go))
  running++
  try {
    return await work()
  }
  finally {
    running--
    waitingUploads.shift()?.()
  }
}

/**
 * Uploads the file of a message. Resolves with undefined when the file can't be uploaded; the member has then been told.
 * Throws when the server can't be reached, so that the caller can retry.
 */
export async function uploadMediaFile(id: ChatMessage['id'], { type, fields, compress, poster }: MediaUpload, quiet: boolean): Promise<UploadResult | undefined> {
  const call = new AbortController()
  abortControllers.set(id, call)
  try {
    return await whenSlotIsFree(async () => {
      const file = await storedMediaFile(id)
      if (!file) {
        core.toast('文件已失效，请重新选择')
        return undefined
      }
      const { signal } = call
      // The poster's address is only valid until the app restarts. The video is then uploaded without it.
      const picture = poster ? await fetch(poster).then(found => found.blob(), () => undefined) : undefined
      const drawn = picture && await core.upload(picture, { fields, mask: false, quiet, signal })
      return core.upload(compress ? await compressPicture(file as File, compress) : file, {
        type,
        fields: { ...fields, poster: drawn?.path },
        mask: false,
        quiet,
        signal,
        onProgress: percent => emit('ChatUploadProgress', { id, percent }),
      })
    })
  }
  catch (error) {
    if (error instanceof CallFailed && error.reason !== 'upload' && error.reason !== 'abort')
      throw error
    if (!(error instanceof CallFailed))
      console.error('The file of a message was not uploaded:', error)
    return undefined
  }
  finally {
    abortControllers.delete(id)
  }
}
