import { twoDigits } from '../../src/core/texts'

const DAY = 86_400_000

/** In seconds, as rows keep it. */
export const now = () => Math.floor(Date.now() / 1000)

/** Midnight, in seconds. */
export const startOfDay = () => Math.floor(new Date().setHours(0, 0, 0, 0) / 1000)

/** When something was, as lists and comments say it. Takes seconds. */
export function timeText(seconds: number): string {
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

/** Short enough for a column. */
export function momentText(seconds: number): string {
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
