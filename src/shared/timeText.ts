/*
 * Turns a message time into relative Chinese text and a call's length into clock-like text.
 */
import { siteDate } from './siteTime'

export const twoDigits = (value: number) => String(value).padStart(2, '0')

/** The time of a message, as relative text; takes Unix seconds. */
export function gmTime(seconds: number | string, present = Date.now()): string {
  const time = Number(seconds) * 1000
  const now = siteDate(present)
  // A future time ends here too, since its difference is negative, as do 0 and text that isn't a
  // number.
  if (!time || present - time < 10_000)
    return '刚刚'

  const date = siteDate(time)
  const hour = date.getHours()
  const clock = `${hour >= 20 ? '晚上' : ''}${hour}:${twoDigits(date.getMinutes())}`
  const sameYear = date.getFullYear() === now.getFullYear()
  if (sameYear && date.getMonth() === now.getMonth()) {
    // Counts days within one month only: on 1 May, 30 April gets its full date instead of 昨天.
    const daysAgo = now.getDate() - date.getDate()
    if (daysAgo === 0)
      return clock
    if (daysAgo === 1)
      return `昨天 ${clock}`
  }
  const day = `${date.getMonth() + 1}月${date.getDate()}日 ${clock}`
  return sameYear ? day : `${date.getFullYear()}年${day}`
}

/** The duration of a call: "0:07", "12:34", "1:00:00". */
export function formatDuration(seconds: number): string {
  // Zero and negative lengths count as one second; 59.9 is cut to 59.
  const whole = Math.max(1, Math.floor(seconds))
  const [hours, minutes, rest] = [Math.floor(whole / 3600), Math.floor(whole / 60) % 60, twoDigits(whole % 60)]
  return hours ? `${hours}:${twoDigits(minutes)}:${rest}` : `${minutes}:${rest}`
}
