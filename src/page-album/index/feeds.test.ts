/*
 * Checks how a page's query selects a feed and when a timeline prints its year and date headings.
 * Both tables call pure functions with fixed inputs, so no server or page is needed.
 */
import { expect, it } from 'vitest'
import { feedOf } from './feeds'
import { headingOf } from './timeline'

// The viewer is 7 in every row. toMatchObject compares only the listed fields, so the friends row
// says nothing about `uid`.
it.each([
  ['the square', {}, { mode: 'album', uid: 0, cacheKey: 'Albumsalbum7' }],
  ['a member’s album', { uid: '3' }, { mode: 'album', uid: 3, cacheKey: 'Albumsalbum3' }],
  ['the viewer’s own timeline', { myself: '1' }, { mode: 'timeline', uid: 7, cacheKey: 'Albumsalbum7' }],
  ['another member’s timeline', { myself: '1', uid: '3' }, { mode: 'timeline', uid: 3, cacheKey: 'Albumsalbum3' }],
  ['the friends’ feed, whatever else the query holds', { friend: '', myself: '1' }, { mode: 'friends', route: 'album/friends', cacheKey: 'Albumsalbumfriends7' }],
])('resolves the query for %s', (_, query: Record<string, string>, feed) => expect(feedOf(query, 7)).toMatchObject(feed))

const day = (year: number, month: string, date: string, isToday = false) => ({ year, month, day: date, isToday })
const today = day(2026, '05', '02', true)

// The current year is passed as 2026, which keeps the results independent of the clock. In the
// last row the date differs from the one before but the year does not, hence a date without a
// year.
it.each([
  ['the first moment of today', today, undefined, undefined, true],
  ['another moment of today', today, today, undefined, false],
  ['yesterday after today', day(2026, '05', '01'), today, undefined, true],
  ['another moment of yesterday', day(2026, '05', '01'), day(2026, '05', '01'), undefined, false],
  ['the first moment of last year', day(2025, '05', '01'), day(2026, '05', '01'), '2025年', true],
  ['the first moment of the feed, from last year', day(2025, '05', '01'), undefined, '2025年', true],
  ['another moment of last year', day(2025, '04', '30'), day(2025, '05', '01'), undefined, true],
])('heading of %s', (_, moment, before, year, hasDate) => expect(headingOf(moment, before, 2026)).toEqual({ year, hasDate }))
