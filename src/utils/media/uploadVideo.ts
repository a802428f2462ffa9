/*
 * Uploads the poster before the video, because the video's request carries the poster's stored
 * path.
 */
import { core } from '@/core'
import type { Picture, UploadOptions } from '@/core/uploads'
import type { UploadResult } from '@/core/uploads.dto'
import type { ChosenFile } from '@/platform/media'

interface SentVideo extends UploadResult {
  frame?: Picture
}

/** Uploads a video together with its poster frame, if this phone could create one. */
export async function uploadVideo(file: Blob, poster: ChosenFile | undefined, options: UploadOptions = {}): Promise<SentVideo> {
  // If this upload rejects, the video is not sent.
  const uploadedPoster = poster && await core.upload(poster.file, { mask: false, page: options.page, signal: options.signal, fields: { resfrom: 'album', ...options.fields } })
  // Callers can override `resfrom` but not `poster`, which comes last.
  const video = await core.upload(file, { ...options, type: 'video', fields: { resfrom: 'video', ...options.fields, poster: uploadedPoster?.path } })
  const serverPoster = video.poster ? { path: video.poster, url: video.poster } : undefined
  // The poster uploaded here takes precedence over one that the server names.
  return { ...video, frame: uploadedPoster ?? serverPoster }
}
