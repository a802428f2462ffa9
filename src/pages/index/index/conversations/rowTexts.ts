import type { DialogRow } from '@/shared/chat'
import { siteDate } from '@/shared/siteTime'
import { twoDigits } from '@/shared/timeText'

/** Shortens a text to one line of the given width. Characters of Latin scripts count as half of a Chinese one. */
export function truncatePreview(text: string, width = 30): string {
  const line = text.replace(/[\n\r\t\f\v\u2028\u2029]/g, '').replace(/ {2,}/g, ' ').trim()
  let used = 0
  for (let at = 0; at < line.length; at++) {
    used += line.charCodeAt(at) > 127 ? 1 : 0.5
    if (used > width)
      return `${wholeCharacters(line.slice(0, at))}...`
  }
  return line
}

/** An emoji consists of two code units, and half of one would show as a broken character. */
function wholeCharacters(text: string) {
  return text.replace(/[\uD800-\uDBFF]$/, '')
}

export function formatNoread(unread: number): string {
  if (unread <= 0)
    return ''
  return unread > 99 ? '99+' : String(unread)
}

const DAY = 24 * 3600 * 1000

/** The time of the last activity in milliseconds, which some servers send in place of seconds. */
export function lastTime(row: Pick<DialogRow, 'addtime' | 'dateline'>): number {
  const time = row.addtime || row.dateline
  return time > 1e11 ? time : time * 1000
}

/** The time of the last activity: the time of day, the weekday or the date, depending on its age. */
export function formatDialogTime(row: Pick<DialogRow, 'addtime' | 'dateline' | 'datetime'>, today = Date.now()): string {
  const time = lastTime(row)
  const date = siteDate(time)
  if (!time || Number.isNaN(date.getTime()))
    return row.datetime || ''

  const now = siteDate(today)
  const days = Math.round((new Date(now).setHours(0, 0, 0, 0) - new Date(date).setHours(0, 0, 0, 0)) / DAY)
  if (days <= 0)
    return [date.getHours(), date.getMinutes()].map(twoDigits).join(':')
  if (days === 1)
    return '昨天'
  if (days < 7)
    return `星期${'日一二三四五六'[date.getDay()]}`
  const month = date.getMonth() + 1
  if (date.getFullYear() === now.getFullYear())
    return `${month}月${date.getDate()}日`
  return `${String(date.getFullYear()).slice(-2)}/${month}/${date.getDate()}`
}

/** The first tag of a group, shortened for the chip on its avatar. */
export function firstGroupTag({ type, tags }: Pick<DialogRow, 'type' | 'tags'>): string {
  if (type !== 'group')
    return ''
  const tag = (tags ?? '').split(',').map(part => part.trim()).find(Boolean) ?? ''
  return tag.length > 4 ? `${tag.slice(0, 4)}…` : tag
}

const tagSizes = [22, 22, 20, 18]

/** The font size in design units, smaller for longer tags. */
export function groupTagFontSize(tag: string): number {
  return tagSizes[tag.length] ?? 15
}

export function groupNameColor(...settings: (string | undefined)[]): string | undefined {
  const color = settings.map(setting => setting?.trim()).find(Boolean)
  return color && /^#(?:[\da-f]{3}|[\da-f]{6}|[\da-f]{8})$/i.test(color) ? color : undefined
}
