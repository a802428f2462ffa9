import { computed, onScopeDispose, shallowReactive, shallowRef } from 'vue'
import { core } from '@/core'
import { CallFailed } from '@/core/callFailed'
import type { UploadOptions } from '@/core/uploads'
import type { UploadResult } from '@/core/uploads.dto'
import type { ChosenFile } from '@/platform/media'
import { topPage } from '@/platform/pages'

export type Send = (file: File, options: UploadOptions) => Promise<UploadResult>

/** One file on its way to the server. */
export interface Upload {
  readonly id: number
  /** the address to show: the local file until the page is closed */
  shown: string
  state: 'waiting' | 'sending' | 'done' | 'failed'
  percent: number
  /** the stored file, after the upload */
  stored?: UploadResult
}

interface Job {
  file: File
  /** id of the page on which it was chosen; another one may be on top when its turn comes */
  page?: number
  send: Send
  /** called at the end; without a result the upload has failed and may be retried */
  ended?: (stored?: UploadResult) => void
  call: AbortController
}

const MAX_PARALLEL = 2
let lastId = 0

/** An entry for a file that is already stored on the server. */
export const storedUpload = (stored: UploadResult): Upload => ({ id: ++lastId, shown: stored.url, state: 'done', percent: 100, stored })

/** The uploads of a page, two at a time. They are cancelled when the page closes. */
export function useUploads() {
  const jobs = new Map<Upload, Job>()
  const known = shallowRef<Upload[]>([])
  /** number of unfinished uploads */
  const running = computed(() => known.value.filter(({ state }) => state === 'waiting' || state === 'sending').length)

  /** Adds an upload. `ended` is called unless the upload is dropped. */
  function add({ path, file }: ChosenFile, send: Send, ended?: Job['ended']): Upload {
    const upload = shallowReactive<Upload>({ id: ++lastId, shown: path, state: 'waiting', percent: 0 })
    jobs.set(upload, { file, page: topPage()?.id, send, ended, call: new AbortController() })
    known.value = [...jobs.keys()]
    sendNext()
    return upload
  }

  function sendNext() {
    const sending = known.value.filter(({ state }) => state === 'sending').length
    known.value.filter(({ state }) => state === 'waiting').slice(0, Math.max(0, MAX_PARALLEL - sending)).forEach(run)
  }

  async function run(upload: Upload) {
    const job = jobs.get(upload)!
    upload.state = 'sending'
    upload.percent = 0
    try {
      const answer = await job.send(job.file, { mask: false, page: job.page, signal: job.call.signal, onProgress: percent => upload.percent = percent })
      if (job.call.signal.aborted)
        return
      const { path, url } = answer
      if (!path && !url) {
        core.toast('上传失败，请重试')
        throw new CallFailed('upload')
      }
      const stored = { ...answer, path: path || url, url: url || path }
      upload.stored = stored
      upload.state = 'done'
      job.ended?.(stored)
    }
    catch (error) {
      upload.state = 'failed'
      if (!(error instanceof CallFailed))
        console.error('An upload failed:', error)
      if (!job.call.signal.aborted)
        job.ended?.()
    }
    finally {
      sendNext()
    }
  }

  function retry(upload: Upload) {
    if (upload.state !== 'failed')
      return
    upload.state = 'waiting'
    sendNext()
  }

  /** Cancels an upload and releases the local file. */
  function drop(upload: Upload | undefined) {
    const job = upload && jobs.get(upload)
    if (!job)
      return
    job.call.abort()
    URL.revokeObjectURL(upload.shown)
    jobs.delete(upload)
    known.value = [...jobs.keys()]
    sendNext()
  }

  onScopeDispose(() => known.value.forEach(drop))

  return { running, add, retry, drop }
}
