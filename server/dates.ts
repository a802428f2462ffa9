/*
 * Turns timestamps into Chinese texts and calendar parts, in the server's local time zone. The
 * times come in seconds, but `now` is in milliseconds.
 */
import { twoDigits } from '../src/core/texts'

const DAY = 86_400_000

/** When something was, as lists and comments say it. Takes seconds. */
export function timeText(seconds: number, now = Date.now()): string {
  const time = new Date(seconds * 1000)
  const clock = `${twoDigits(time.getHours())}:${twoDigits(time.getMinutes())}`
  const isDay = (other: number) => new Date(other).toDateString() === time.toDateString()
  // Times in the future end here too, because their difference is negative.
  if (now - time.getTime() < 60_000)
    return '刚刚'
  if (isDay(now))
    return clock
  if (isDay(now - DAY))
    return `昨天 ${clock}`
  // The year is left out only within the current one: 3月5日, but 2023年3月5日 when read in 2024.
  const day = `${time.getMonth() + 1}月${time.getDate()}日`
  return time.getFullYear() === new Date(now).getFullYear() ? day : `${time.getFullYear()}年${day}`
}

/** Day and time in full. Takes seconds. */
export const fullTime = (seconds: number) => new Date(seconds * 1000).toLocaleString('zh-CN', { hour12: false })

export function timelineDay(seconds: number, now = Date.now()) {
  const time = new Date(seconds * 1000)
  return {
    year: time.getFullYear(),
    month: twoDigits(time.getMonth() + 1),
    day: twoDigits(time.getDate()),
    isToday: new Date(now).toDateString() === time.toDateString(),
  }
}
