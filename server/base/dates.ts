import { twoDigits } from '../../src/shared/texts'

const DAY = 86_400_000

/** In seconds, as rows keep it. */
export const now = () => Math.floor(Date.now() / 1000)

/** Midnight, in seconds. */
export const startOfDay = () => Math.floor(new Date().setHours(0, 0, 0, 0) / 1000)

/** When something was, as lists and comments say it; empty for 0. Takes seconds. */
export function timeText(seconds: number): string {
  if (!seconds)
    return ''
  const time = new Date(seconds * 1000)
  const clock = `${twoDigits(time.getHours())}:${twoDigits(time.getMinutes())}`
  const isDay = (other: number) => new Date(other).toDateString() === time.toDateString()
  if (Date.now() - time.getTime() < 60_000)
    return '刚刚'
  if (isDay(Date.now()))
    return clock
  if (isDay(Date.now() - DAY))
    return `昨天 ${clock}`
  const day = `${time.getMonth() + 1}月${time.getDate()}日`
  return time.getFullYear() === new Date().getFullYear() ? day : `${time.getFullYear()}年${day}`
}

/** Day and time in full. Takes seconds. */
export const fullTime = (seconds: number) => new Date(seconds * 1000).toLocaleString('zh-CN', { hour12: false })

/** Day and minute in digits, which sort and are cut apart by the app; empty for 0. Takes seconds. */
export const minuteText = (seconds: number) => seconds ? new Date(seconds * 1000).toLocaleString('sv').slice(0, 16) : ''

/** The seconds from the midnight that begins a day like "2026-03-07" to the one that ends it; nothing for what is no day. */
export function spanOfDay(day: string): [from: number, until: number] | undefined {
  const start = /^\d{4}-\d{2}-\d{2}$/.test(day) ? new Date(`${day}T00:00`) : undefined
  if (!start?.getTime())
    return undefined
  const end = new Date(start)
  end.setDate(end.getDate() + 1)
  return [start.getTime() / 1000, end.getTime() / 1000]
}

/** The day alone, in digits; empty for 0. Takes seconds; without any it is today. */
export const dayText = (seconds = now()) => minuteText(seconds).slice(0, 10)

export const yesterday = () => dayText(startOfDay() - 1)

/** Short enough for a column. */
export function dateTimeText(seconds: number): string {
  if (!seconds)
    return ''
  const time = new Date(seconds * 1000)
  return `${time.getMonth() + 1}月${time.getDate()}日 ${twoDigits(time.getHours())}:${twoDigits(time.getMinutes())}`
}

export function timelineDay(seconds: number) {
  const time = new Date(seconds * 1000)
  return {
    year: time.getFullYear(),
    month: twoDigits(time.getMonth() + 1),
    day: twoDigits(time.getDate()),
    isToday: new Date().toDateString() === time.toDateString(),
  }
}
