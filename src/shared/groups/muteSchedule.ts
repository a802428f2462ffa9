import { siteDate } from '../siteTime'
import { twoDigits } from '../timeText'

/*
 * The daily hours in which only the founder and the managers of a group may write, in minutes after midnight in the
 * site's time zone.
 */

export interface MuteSchedule {
  enabled: number
  start: number
  /** equal to `start` for the whole day; less than `start` when the hours continue after midnight */
  end: number
}

/** also the end of the day, which is shown as "24:00" */
export const DAY_MINUTES = 1440
export const DEFAULT_START_MIN = 0
export const DEFAULT_END_MIN = 360

export function clampMinute(value: unknown): number {
  const minute = typeof value === 'number' || typeof value === 'string' ? Number(value) : 0
  return Number.isFinite(minute) ? Math.min(DAY_MINUTES, Math.max(0, Math.floor(minute))) : 0
}

export function formatHHMM(value: unknown): string {
  const minute = clampMinute(value)
  return [Math.floor(minute / 60), minute % 60].map(twoDigits).join(':')
}

export function formatRange(from: unknown, to: unknown) {
  const [start, end] = [formatHHMM(from), formatHHMM(to)]
  return { start, end, label: `${start}-${end}` }
}

export const buildMuteText = (start: unknown, end: unknown) => `${formatRange(start, end).label} 全体禁言中`

const minuteOf = (moment: Date) => moment.getHours() * 60 + moment.getMinutes()

export function isWithinSchedule(from: unknown, to: unknown, moment = siteDate()): boolean {
  const [start, end, minute] = [clampMinute(from), clampMinute(to), minuteOf(moment)]
  if (start === end)
    return true
  return start < end ? start <= minute && minute < end : minute >= start || minute < end
}

/** Whole minutes until the hours next begin or end. */
export function minutesUntilNextEdge(from: unknown, to: unknown, moment = siteDate()): number {
  const [start, end] = [clampMinute(from), clampMinute(to)]
  if (start === end)
    return DAY_MINUTES
  return Math.min(...[start, end].map(edge => (edge - minuteOf(moment) + DAY_MINUTES) % DAY_MINUTES || DAY_MINUTES))
}

/** Parses a time such as "7:05" to minutes. "24:00" isn't accepted. */
export function parseHHMM(text: unknown): number | null {
  const [, hours, minutes] = /^(\d|[01]\d|2[0-3]):([0-5]\d)$/.exec(typeof text === 'string' ? text : '') ?? []
  return hours ? Number(hours) * 60 + Number(minutes) : null
}
