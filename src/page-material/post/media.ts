import type { KnownRow, MediaFile, MediaRow } from '@/components/forms/MediaRows/useMediaRows'
import type { GivenMedia, MaterialMedia } from '@/utils/materialForward/materialForward.dto'
import { normalizeMaterialMediaItem, normalizeMaterialMediaList } from '../materialMediaRules'

/** The server's records of the files, with fields that the editor doesn't know. */
const originals = new WeakMap<MediaFile, MaterialMedia>()

/** The media of a stored material as rows of the editor. */
export const rowsOf = (media: GivenMedia[]): KnownRow<object>[] => normalizeMaterialMediaList(media).map((entry) => {
  const { type, url, showUrl, path, name, vid, poster } = entry
  const file = { path: path || url, url: showUrl, name, vid }
  originals.set(file, entry)
  return { kind: type, file, cover: poster ? { path: poster, url: poster } : undefined }
})

/** The media to save. Unchanged fields are sent back as the server sent them. */
export const mediaOf = (rows: MediaRow[]): MaterialMedia[] => rows.map(({ kind, file, cover }) => {
  const original = file && originals.get(file)
  const poster = kind === 'video' && { poster: cover?.url }
  return normalizeMaterialMediaItem(original ? { ...original, ...poster } : { type: kind, url: file?.url, path: file?.path, name: file?.name, vid: file?.vid, ...poster })
})
