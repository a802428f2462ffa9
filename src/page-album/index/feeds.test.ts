import { expect, it } from 'vitest'
import { feedOf } from './feeds'
import { headingOf } from './timeline'

it.each([
  ['the square', {}, { mode: 'album', uid: 0, cacheKey: 'Albumsalbum7' }],
  ['a member’s album', { uid: '3' }, { mode: 'album', uid: 3, cacheKey: 'Albumsalbum3' }],
  ['the own timeline', { myself: '1' }, { mode: 'timeline', uid: 7, cacheKey: 'Albumsalbum7' }],
  ['another’s timeline', { myself: '1', uid: '3' }, { mode: 'timeline', uid: 3, cacheKey: 'Albumsalbum3' }],
  ['the circle, whatever else is asked', { friend: '', myself: '1' }, { mode: 'friends', route: 'album/friends', cacheKey: 'Albumsalbumfriends7' }],
])('finds %s', (_, query: Record<string, string>, feed) => expect(feedOf(query, 7)).toMatchObject(feed))

const day = (year: number, month: string, date: string, isToday = false) => ({ year, month, day: date, isToday })
const today = day(2026, '05', '02', true)

it.each([
  ['the first of today', today, undefined, undefined, true],
  ['another of today', today, today, undefined, false],
  ['yesterday after today', day(2026, '05', '01'), today, undefined, true],
  ['another of yesterday', day(2026, '05', '01'), day(2026, '05', '01'), undefined, false],
  ['the first of last year', day(2025, '05', '01'), day(2026, '05', '01'), '2025年', true],
  ['the very first, of last year', day(2025, '05', '01'), undefined, '2025年', true],
  ['more of last year', day(2025, '04', '30'), day(2025, '05', '01'), undefined, true],
])('heads %s', (_, moment, before, year, hasDate) => expect(headingOf(moment, before, 2026)).toEqual({ year, hasDate }))
