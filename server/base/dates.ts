import { twoDigits } from '../../src/shared/timeText'

/** seconds */
export const DAY = 86_400

/** The current time in seconds, like all times in the database. */
export const now = () => Math.floor(Date.now() / 1000)

/** The last midnight, in seconds. */
export const startOfDay = () => Math.floor(new Date().setHours(0, 0, 0, 0) / 1000)

/** A time in seconds as lists and comments show it: "刚刚", "昨天 09:30", "3月7日". Empty for 0. */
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
  if (isDay(Date.now() - DAY * 1000))
    return `昨天 ${clock}`
  const day = `${time.getMonth() + 1}月${time.getDate()}日`
  return time.getFullYear() === new Date().getFullYear() ? day : `${time.getFullYear()}年${day}`
}

/** A time in seconds with its full date, such as "2026/3/7 09:30:00". */
export const fullTime = (seconds: number) => new Date(seconds * 1000).toLocaleString('zh-CN', { hour12: false })

/** A time in seconds as "2026-03-07 09:30", which the app sorts and splits. Empty for 0. */
export const minuteText = (seconds: number) => seconds ? new Date(seconds * 1000).toLocaleString('sv').slice(0, 16) : ''

/** The first second of a day like "2026-03-07" and that of the next day. Undefined when the text is no date. */
export function spanOfDay(day: string): [from: number, until: number] | undefined {
  const start = /^\d{4}-\d{2}-\d{2}$/.test(day) ? new Date(`${day}T00:00`) : undefined
  if (!start?.getTime())
    return undefined
  const end = new Date(start)
  end.setDate(end.getDate() + 1)
  return [start.getTime() / 1000, end.getTime() / 1000]
}

/** A time in seconds as "2026-03-07"; today by default. Empty for 0. */
export const dayText = (seconds = now()) => minuteText(seconds).slice(0, 10)

export const yesterday = () => dayText(startOfDay() - 1)

/** A time in seconds as "3月7日 09:30". Empty for 0. */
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
