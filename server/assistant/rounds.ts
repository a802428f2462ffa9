import type { CourseSchedule } from '../../src/page-botcourse/botcourse.dto'

export interface Round {
  /** Unix time in seconds */
  at: number
  /** sends only the items marked as teasers */
  isTeaser: boolean
}

type Plan = Pick<CourseSchedule, 'weekdays' | 'start_time' | 'loop_mode' | 'loop_count' | 'loop_interval_min'>

const MINUTES_A_DAY = 1440
/** seconds that a round may start late, e.g. after a downtime of the server; later it is skipped */
const MAX_DELAY = 3600

/** The rounds of a day; the last ones may start after midnight. */
function roundsOf(day: Date, { weekdays, start_time, loop_mode, loop_count, loop_interval_min }: Plan): Round[] {
  if (!weekdays.split(',').includes(String(day.getDay() || 7)))
    return []
  const [hours = 0, minutes = 0] = start_time.split(':').map(Number)
  const first = new Date(day).setHours(hours, minutes, 0, 0) / 1000
  const isTeased = loop_mode === 'teaser'
  // In teaser mode, `loop_count` teaser rounds follow the full one.
  return Array.from({ length: loop_count + Number(isTeased) }, (_, index) => index * loop_interval_min)
    .filter(later => later < MINUTES_A_DAY)
    .map((later, index) => ({ at: first + later * 60, isTeaser: isTeased && index > 0 }))
}

/** The first round after `lastRound` (seconds) that isn't too late to start. */
export function nextRound(plan: Plan, lastRound: number, now: number): Round | undefined {
  return [-1, 0, 1, 2, 3, 4, 5, 6, 7].flatMap((days) => {
    const day = new Date(now * 1000)
    day.setDate(day.getDate() + days)
    return roundsOf(day, plan)
  }).sort((one, other) => one.at - other.at).find(({ at }) => at > lastRound && at >= now - MAX_DELAY)
}
