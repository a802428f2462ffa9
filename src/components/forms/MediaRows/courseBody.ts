import type { CourseBody, CourseKind } from './mediaRows.dto'
import type { KnownRow, MediaRow } from './useMediaRows'

const contentOf = ({ text, file, cover }: Pick<MediaRow, 'text' | 'file' | 'cover'>) => JSON.stringify([text, file?.path, cover?.path])

/**
 * Converts an item of a course into a row. `type` is the server's own name for its kind, and `shown` holds the addresses
 * for displaying its files, where they differ.
 */
export function rowOf<Own>(kind: CourseKind, type: string, body: CourseBody, own: Own, shown: { url?: string, poster?: string } = {}): KnownRow<Own> {
  const { text = '', url = '', poster, vid, duration } = body
  const content = {
    text: String(text),
    // The server may know a video by its id alone.
    file: url || Number(vid) ? { path: url, url: shown.url || url, vid: Number(vid) || undefined, duration: Number(duration) || undefined } : undefined,
    cover: poster ? { path: poster, url: shown.poster || poster } : undefined,
  }
  return { kind, ...content, own, stored: { type, body, shown: contentOf(content) } }
}

/**
 * Converts a row back into an item of a course, which refers to its files by address or by path. What the member hasn't
 * edited stays as it came, because it may hold more than the form shows.
 */
export function savedContent(row: MediaRow, name: 'url' | 'path'): { type: string, body: CourseBody } {
  const { stored } = row
  return stored?.shown === contentOf(row) ? { type: stored.type, body: stored.body } : { type: row.kind, body: bodyOf(row, name) }
}

function bodyOf({ kind, text, file, cover }: MediaRow, name: 'url' | 'path'): CourseBody {
  const url = file?.[name] ?? ''
  if (kind === 'text')
    return { text }
  if (kind === 'video')
    return { url, poster: cover?.[name] ?? '', vid: file?.vid ?? 0 }
  return kind === 'voice' ? { url, duration: file?.duration ?? 0 } : { url }
}
