import type { KnownRow, MediaFile, MediaRow } from '@/components/forms/MediaRows/useMediaRows'
import type { GivenMedia, MaterialMedia } from '@/utils/materialForward/materialForward.dto'
import { normalizeMaterialMediaItem, normalizeMaterialMediaList } from '../materialMediaRules'

/** What the server said of a file, with fields that only it knows. */
const given = new WeakMap<MediaFile, MaterialMedia>()

/** The media of a stored material, as the editor shows them. */
export const rowsOf = (media: GivenMedia[]): KnownRow<object>[] => normalizeMaterialMediaList(media).map((entry) => {
  const { type, url, showUrl, path, name, vid, poster } = entry
  const file = { path: path || url, url: showUrl, name, vid }
  given.set(file, entry)
  return { kind: type, file, cover: poster ? { path: poster, url: poster } : undefined }
})

/** As they are saved: whatever the member hasn't changed goes back as it came. */
export const mediaOf = (rows: MediaRow[]): MaterialMedia[] => rows.map(({ kind, file, cover }) => {
  const known = file && given.get(file)
  const poster = kind === 'video' && { poster: cover?.url }
  return normalizeMaterialMediaItem(known ? { ...known, ...poster } : { type: kind, url: file?.url, path: file?.path, name: file?.name, vid: file?.vid, ...poster })
})
