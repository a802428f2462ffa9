import type { CourseBody, CourseKind } from './mediaRows.dto'
import type { KnownRow, MediaRow } from './useMediaRows'

/** Converts an item of a course into a row. `shown` holds the addresses for displaying its files, where they differ. */
export function rowOf<Own>(kind: CourseKind, { text = '', url, poster, vid, duration }: CourseBody, own: Own, shown: { url?: string, poster?: string } = {}): KnownRow<Own> {
  return {
    kind,
    text: String(text),
    file: url ? { path: url, url: shown.url || url, vid: Number(vid) || undefined, duration: Number(duration) || undefined } : undefined,
    cover: poster ? { path: poster, url: shown.poster || poster } : undefined,
    own,
  }
}

/** Converts a row back into an item of a course, which refers to its files by address or by path. */
export function bodyOf({ kind, text, file, cover }: MediaRow, name: 'url' | 'path'): CourseBody {
  const url = file?.[name] ?? ''
  if (kind === 'text')
    return { text }
  if (kind === 'video')
    return { url, poster: cover?.[name] ?? '', vid: file?.vid ?? 0 }
  return kind === 'voice' ? { url, duration: file?.duration ?? 0 } : { url }
}
