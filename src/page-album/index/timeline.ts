import type { FeedMoment } from './album.dto'

type Day = Pick<FeedMoment, 'year' | 'month' | 'day' | 'isToday'>

const isSameDay = (one: Day, other: Day) =>
  one.year === other.year && one.isToday === other.isToday && (one.isToday || (one.month === other.month && one.day === other.day))

export interface Heading {
  year?: string
  /** the date is told once for all moments of a day */
  hasDate: boolean
}

/** What stands above and beside a moment, given the one before it. */
export function headingOf(moment: Day, before?: Day, thisYear = new Date().getFullYear()): Heading {
  const opensYear = moment.year !== thisYear && moment.year !== before?.year
  return { year: opensYear ? `${moment.year}年` : undefined, hasDate: !before || !isSameDay(moment, before) }
}
