import { previewImages, previewVideo } from './ui'
import { ensureUserActivation } from './userActivation'

/** A download that has failed. */
export class DownloadFailed extends Error {
  /** the HTTP status; absent without a response */
  readonly status?: number

  constructor(address: string, status?: number, cause?: unknown) {
    super(`No file from ${address.split('?')[0]}: ${status ?? 'no answer'}`, { cause })
    this.name = 'DownloadFailed'
    this.status = status
  }
}

interface DownloadOptions {
  /** `total` is 0 while the size is unknown */
  onProgress?: (bytes: number, total: number) => void
  signal?: AbortSignal
}

/** ms without new data after which a download fails */
const STALL_TIMEOUT = 60_000

/** Downloads a file from any address. */
export async function download(address: string, { onProgress = () => {}, signal }: DownloadOptions = {}): Promise<Blob> {
  const stalled = new AbortController()
  const end = () => stalled.abort()
  let timer = setTimeout(end, STALL_TIMEOUT)
  signal?.addEventListener('abort', end)
  if (signal?.aborted)
    end()
  let status: number | undefined
  try {
    const reply = await fetch(address, { signal: stalled.signal })
    if (!reply.ok)
      status = reply.status
    else if (!reply.body)
      return await reply.blob()
    else
      return await new Response(reply.body.pipeThrough(meter(Number(reply.headers.get('content-length')), (bytes, total) => {
        clearTimeout(timer)
        timer = setTimeout(end, STALL_TIMEOUT)
        onProgress(bytes, total)
      })), { headers: reply.headers }).blob()
  }
  catch (error) {
    throw new DownloadFailed(address, undefined, error)
  }
  finally {
    clearTimeout(timer)
    signal?.removeEventListener('abort', end)
  }
  throw new DownloadFailed(address, status)
}

function meter(total: number, onProgress: (bytes: number, total: number) => void) {
  let bytes = 0
  return new TransformStream<Uint8Array, Uint8Array>({
    transform(part, stream) {
      bytes += part.length
      onProgress(bytes, total)
      stream.enqueue(part)
    },
  })
}

/** "photo.jpg" for "https://site/files/photo.jpg?size=2"; empty for blob and data addresses. */
export function nameIn(address: string): string {
  try {
    return /^(?:blob|data):/.test(address) ? '' : decodeURIComponent(new URL(address, location.href).pathname.split('/').at(-1) ?? '')
  }
  catch {
    return ''
  }
}

/** A file name for a blob, such as "image.jpg" for the type "image/jpeg". */
export function nameFor(file: Blob): string {
  const [kind = '', format = ''] = file.type.split(/[/;+]/)
  return format ? `${kind}.${format.replace('jpeg', 'jpg')}` : 'file'
}

/** Downloads a file and gives it a name, which share panels require. */
export async function fileOf(address: string): Promise<File> {
  const file = await download(address)
  return new File([file], nameFor(file), { type: file.type })
}

/** Saves a file to the phone's downloads. Rejects when it can't be fetched. */
export async function saveFile(source: string | Blob, name = ''): Promise<void> {
  // A link to another site would open the file instead of saving it.
  const file = typeof source === 'string' ? await download(source) : source
  const link = document.createElement('a')
  link.href = URL.createObjectURL(file)
  link.download = name || (typeof source === 'string' && nameIn(source)) || nameFor(file)
  link.click()
  // The browser reads the file after the click.
  setTimeout(() => URL.revokeObjectURL(link.href), 60_000)
}

/** The file types that `openDocument` supports. HTML and SVG are missing on purpose, since they can contain scripts. */
const kinds = {
  picture: ['jpg', 'jpeg', 'png', 'gif', 'webp', 'bmp'],
  video: ['mp4', 'mov', 'm4v', 'webm', 'mp3', 'm4a', 'wav', 'ogg'],
  readable: ['pdf', 'txt', 'md', 'csv', 'log'],
  /** for the phone's own apps */
  office: ['doc', 'docx', 'xls', 'xlsx', 'ppt', 'pptx', 'wps', 'et', 'dps', 'rtf', 'epub', 'zip', 'rar', '7z'],
}

/**
 * Shows a document, or downloads it for the phone's own apps. The type comes from the ending of `name`, else of the
 * address. False when it isn't supported; rejects when the file can't be fetched.
 */
export async function openDocument(address: string, name = nameIn(address), options?: DownloadOptions): Promise<boolean> {
  const ending = name.split('.').at(-1)?.toLowerCase() ?? ''
  if (!Object.values(kinds).some(endings => endings.includes(ending)))
    return false
  const file = await download(address, options)
  if (kinds.office.includes(ending)) {
    await saveFile(file, name)
    return true
  }
  // Never use the server's content type: a file served as HTML would run as a page.
  const type = ending === 'pdf' ? 'application/pdf' : kinds.readable.includes(ending) ? 'text/plain;charset=utf-8' : ''
  const path = URL.createObjectURL(new Blob([file], { type }))
  if (kinds.picture.includes(ending))
    previewImages([path]).finally(() => URL.revokeObjectURL(path))
  else if (kinds.video.includes(ending))
    previewVideo(path).finally(() => URL.revokeObjectURL(path))
  else
    await openWindow(path, name)
  return true
}

async function openWindow(path: string, name: string) {
  if (await ensureUserActivation({ title: '文件已就绪', content: name, confirmText: '打开' }))
    window.open(path, '_blank', 'noopener')
}
