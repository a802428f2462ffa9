import { watchConnection } from './connections'
import { on } from './events'
import { HttpFailure, isErrorPage, parseBody, textPairs, type HttpReply } from './httpReply'

export interface UploadOptions {
  url: string
  /** A file, or the blob address of one. */
  file: Blob | string
  /** The form field of the file. */
  name?: string
  fileName?: string
  fields?: Record<string, unknown>
  headers?: Record<string, string>
  timeout?: number
  onProgress?: (percent: number) => void
  signal?: AbortSignal
}

/** ms without progress after which the connection may be dead */
const PATIENCE = 20_000
/** the same once older connections have turned out to be dead */
const PATIENCE_WHEN_DOUBTED = 5000
/** the same while the server may be working on a large file that has been sent */
const WORKING_TIME = 60_000
/** bytes that the phone may hold: a smaller file can seem to be sent though nothing has left it */
const HELD = 3_000_000
/**
 * Bytes per ms of a slow line. Progress means that the phone has taken over the bytes, and it may hold megabytes that are
 * still to be sent.
 */
const SLOWEST = 6
const MAX_SLOWNESS = 4

/** Doubles with each upload that is lost, until one is answered soon: a server that is just slow would never get any. */
let slowness = 1
let running = 0

/** Other requests may share the connection of an upload, and wait for it. */
export const isUploading = () => running > 0

async function readBlob(address: string): Promise<Blob> {
  try {
    return await (await fetch(address)).blob()
  }
  catch (error) {
    throw new HttpFailure('network', error)
  }
}

/** A file name such as "voice.webm" for "audio/webm;codecs=opus", since servers check the ending. */
function nameOf(file: Blob): string {
  if (file instanceof File && file.name)
    return file.name
  const [kind = '', format = ''] = file.type.split(';')[0]?.split('/') ?? []
  return format ? `${kind}.${format === 'jpeg' ? 'jpg' : format}` : 'file'
}

function replyHeaders(lines: string): Headers {
  const headers = new Headers()
  for (const line of lines.trim().split(/[\r\n]+/)) {
    const colon = line.indexOf(':')
    if (colon > 0)
      headers.append(line.slice(0, colon), line.slice(colon + 1).trim())
  }
  return headers
}

/** Uses XMLHttpRequest, since `fetch` doesn't report upload progress. */
export async function uploadFile(options: UploadOptions): Promise<HttpReply> {
  const { url, name = 'file', fields = {}, headers = {}, timeout = 60000, onProgress, signal } = options
  const file = typeof options.file === 'string' ? await readBlob(options.file) : options.file
  if (signal?.aborted)
    throw new HttpFailure('abort')

  const form = new FormData()
  for (const [key, value] of textPairs(fields))
    form.append(key, value)
  form.append(name, file, options.fileName || nameOf(file))

  const call = new XMLHttpRequest()
  const abort = () => call.abort()
  signal?.addEventListener('abort', abort)
  const startedAt = performance.now()
  let isDoubted = false
  let isLost = false
  let sent = 0
  const connection = watchConnection(() => {
    isLost = true
    slowness = Math.min(2 * slowness, MAX_SLOWNESS)
    abort()
  })
  const waitForProgress = () => {
    const hasArrived = file.size > HELD && sent >= file.size
    const patienceInDoubt = hasArrived ? WORKING_TIME : PATIENCE_WHEN_DOUBTED
    connection.expect(slowness * (isDoubted ? patienceInDoubt : PATIENCE + sent / SLOWEST))
  }
  const stopListening = on('ConnectionsRenewed', () => {
    isDoubted = true
    waitForProgress()
  })
  running++
  try {
    const reply = await new Promise<HttpReply>((resolve, reject) => {
      call.onload = () => resolve({
        status: call.status,
        data: parseBody(call.responseText),
        headers: replyHeaders(call.getAllResponseHeaders()),
      })
      call.onerror = () => reject(new HttpFailure('network'))
      call.ontimeout = () => reject(new HttpFailure('timeout'))
      call.onabort = () => reject(new HttpFailure(isLost ? 'timeout' : 'abort'))
      call.upload.onprogress = (event) => {
        sent = event.loaded
        waitForProgress()
        if (event.lengthComputable)
          onProgress?.(Math.floor(event.loaded / event.total * 100))
      }
      call.open('POST', url)
      call.timeout = timeout
      for (const [key, value] of Object.entries(headers))
        call.setRequestHeader(key, value)
      call.send(form)
      waitForProgress()
    })
    // A script's warning is an answer, for example that the file is too large: the same file would get it again.
    if (typeof reply.data === 'string' && isErrorPage(reply.status, reply.data))
      throw new HttpFailure('network')
    if (performance.now() - startedAt < PATIENCE)
      slowness = 1
    return reply
  }
  finally {
    running--
    connection.stop()
    stopListening()
    signal?.removeEventListener('abort', abort)
  }
}
