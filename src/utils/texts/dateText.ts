import { siteDate } from '@/shared/siteTime'
import { twoDigits } from '@/shared/timeText'

/** Formats a date as YYYY-MM-DD; empty for an invalid one. */
export function formatDate(date: Date | number | string): string {
  // `Date` reads a date without a time as midnight UTC, which is the day before in the Americas.
  const isDayOnly = typeof date === 'string' && /^\d{4}-\d{2}-\d{2}$/.test(date)
  const day = new Date(isDayOnly ? `${date}T00:00` : date)
  if (Number.isNaN(day.getTime()))
    return ''
  return `${day.getFullYear()}-${twoDigits(day.getMonth() + 1)}-${twoDigits(day.getDate())}`
}

/** Formats seconds as YYYY-MM-DD hh:mm; empty for 0. */
export function formatDateTime(seconds: number): string {
  const time = siteDate(seconds * 1000)
  return seconds ? `${formatDate(time)} ${twoDigits(time.getHours())}:${twoDigits(time.getMinutes())}` : ''
}

/** Formats seconds as in "3/7 09:05"; empty for 0. */
export function formatShortTime(seconds: number): string {
  const time = siteDate(seconds * 1000)
  return seconds ? `${time.getMonth() + 1}/${time.getDate()} ${twoDigits(time.getHours())}:${twoDigits(time.getMinutes())}` : ''
}

export function getTodayStr(): string {
  return formatDate(siteDate())
}

export function safeValue<T, F>(value: T, fallback: F): NonNullable<T> | F {
  return value === null || value === undefined || value === '' ? fallback : value
}
