import { core } from '@/core'
import type { UploadOptions } from '@/core/uploads'
import type { ChosenFile } from '@/platform/media'

/** Sends a video together with the picture that stands for it, where this phone could draw one. */
export async function uploadVideo(file: Blob, poster: ChosenFile | undefined, options: UploadOptions = {}) {
  const drawn = poster && await core.upload(poster.file, { mask: false, signal: options.signal, fields: { resfrom: 'album' } })
  const video = await core.upload(file, { ...options, type: 'video', fields: { resfrom: 'video', poster: drawn?.path } })
  return { ...video, poster: drawn }
}
