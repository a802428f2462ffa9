import { siteDate } from '@/shared/siteTime'
import { twoDigits } from '@/shared/timeText'

/** YYYY-MM-DD; empty for what is no date. */
export function formatDate(date: Date | number | string): string {
  // A date without a time would be read as midnight in Greenwich: the day before in the Americas.
  const isDayOnly = typeof date === 'string' && /^\d{4}-\d{2}-\d{2}$/.test(date)
  const day = new Date(isDayOnly ? `${date}T00:00` : date)
  if (Number.isNaN(day.getTime()))
    return ''
  return `${day.getFullYear()}-${twoDigits(day.getMonth() + 1)}-${twoDigits(day.getDate())}`
}

/** The same with hours and minutes, of seconds; empty for 0. */
export function formatDateTime(seconds: number): string {
  const time = siteDate(seconds * 1000)
  return seconds ? `${formatDate(time)} ${twoDigits(time.getHours())}:${twoDigits(time.getMinutes())}` : ''
}

/** Like 3/7 09:05, of seconds; empty for 0. */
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
