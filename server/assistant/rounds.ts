import type { CourseSchedule } from '../../src/page-botcourse/botcourse.dto'

/** In seconds since 1970. */
export interface Round {
  at: number
  /** Nothing but the teasers. */
  isTeaser: boolean
}

type Plan = Pick<CourseSchedule, 'weekdays' | 'start_time' | 'loop_mode' | 'loop_count' | 'loop_interval_min'>

const MINUTES_A_DAY = 1440
/** A round that couldn't begin for longer than this (seconds) isn't made up for: nobody expects it any more. */
const MAX_DELAY = 3600

/** The rounds that a day begins; the last of them may come after midnight. */
function roundsOf(day: Date, { weekdays, start_time, loop_mode, loop_count, loop_interval_min }: Plan): Round[] {
  if (!weekdays.split(',').includes(String(day.getDay() || 7)))
    return []
  const [hours = 0, minutes = 0] = start_time.split(':').map(Number)
  const first = new Date(day).setHours(hours, minutes, 0, 0) / 1000
  const isTeased = loop_mode === 'teaser'
  // The teasers come on top of the course itself.
  return Array.from({ length: loop_count + Number(isTeased) }, (_, index) => index * loop_interval_min)
    .filter(later => later < MINUTES_A_DAY)
    .map((later, index) => ({ at: first + later * 60, isTeaser: isTeased && index > 0 }))
}

/** The first round after one that has begun, unless it is long over. */
export function nextRound(plan: Plan, begun: number, now: number): Round | undefined {
  return [-1, 0, 1, 2, 3, 4, 5, 6, 7].flatMap((days) => {
    const day = new Date(now * 1000)
    day.setDate(day.getDate() + days)
    return roundsOf(day, plan)
  }).sort((one, other) => one.at - other.at).find(({ at }) => at > begun && at >= now - MAX_DELAY)
}
