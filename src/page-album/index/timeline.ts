import type { FeedMoment } from './album.dto'

type Day = Pick<FeedMoment, 'year' | 'month' | 'day' | 'isToday'>

const isSameDay = (one: Day, other: Day) =>
  one.year === other.year && one.isToday === other.isToday && (one.isToday || (one.month === other.month && one.day === other.day))

export interface Heading {
  year?: string
  /** true for the first moment of a day */
  hasDate: boolean
}

/** Whether the year and the date are shown at a moment, depending on the moment before it. */
export function headingOf(moment: Day, before?: Day, thisYear = new Date().getFullYear()): Heading {
  const opensYear = moment.year !== thisYear && moment.year !== before?.year
  return { year: opensYear ? `${moment.year}年` : undefined, hasDate: !before || !isSameDay(moment, before) }
}
