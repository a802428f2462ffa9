import { core } from '@/core'
import { CallFailed } from '@/core/callFailed'
import type { ChatMessage } from '@/shared/chat'
import type { UploadResult } from '@/core/uploads.dto'
import { emit } from '@/platform/events'
import { keepFile, keptFile, removeKeptFile } from '@/platform/keptFiles'
import { type CompressOptions, compressPicture } from '@/platform/pictures'

/** What becomes of the file of a message on its way to the server. */
export interface Medium {
  type: 'image' | 'video' | 'audio'
  /** fields that go with the file */
  fields?: Record<string, unknown>
  /** makes a picture smaller first; absent for one that goes as it is */
  compress?: CompressOptions
  /** this phone's address of the picture that stands for a video */
  poster?: string
}

declare module '@/platform/events' {
  interface AppEvents {
    /** How much of a message's file has been uploaded, in percent. */
    ChatUploadProgress: { id: ChatMessage['id'], percent: number }
  }
}

/** More would keep the app's other calls waiting. */
const AT_ONCE = 3

const files = new Map<ChatMessage['id'], Blob>()
const calls = new Map<ChatMessage['id'], AbortController>()
const queue: (() => void)[] = []
let running = 0

const keptId = (id: ChatMessage['id']) => `chat-${id}`

/** Holds a file until its message is stored, also over a restart of the app. */
export function holdMedium(id: ChatMessage['id'], file: Blob) {
  files.set(id, file)
  keepFile(keptId(id), file).catch(error => console.warn('The file is only held until the app closes:', error))
}

/** The message is stored, or the member doesn't want it any more. */
export function dropMedium(id: ChatMessage['id']) {
  calls.get(id)?.abort()
  files.delete(id)
  removeKeptFile(keptId(id)).catch(() => {})
}

async function heldMedium(id: ChatMessage['id']): Promise<Blob | undefined> {
  return files.get(id) ?? (await keptFile(keptId(id)).catch(() => undefined))?.file
}

async function inTurn<Result>(work: () => Promise<Result>): Promise<Result> {
  if (running >= AT_ONCE)
    await new Promise<void>(go => queue.push(go))
  running++
  try {
    return await work()
  }
  finally {
    running--
    queue.shift()?.()
  }
}

/**
 * Brings the file of a message to the server. Nothing when it can't be sent; the member has then been told. Throws when
 * there was no way to the server.
 */
export async function uploadMedium(id: ChatMessage['id'], { type, fields, compress, poster }: Medium, quiet: boolean): Promise<UploadResult | undefined> {
  const call = new AbortController()
  calls.set(id, call)
  try {
    return await inTurn(async () => {
      const file = await heldMedium(id)
      if (!file) {
        core.toast('文件已失效，请重新选择')
        return undefined
      }
      const { signal } = call
      // Its address ends with the app; the video then goes without.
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
      console.error('The file of a message was not sent:', error)
    return undefined
  }
  finally {
    calls.delete(id)
  }
}
