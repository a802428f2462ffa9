/*
 * Checks which round `nextRound` picks from the time of the last round and the current time. The
 * table varies one daily plan and expects a full round at a given time, while the last test feeds
 * each result back in as the last round to walk through a day with a teaser.
 */
import { expect, it } from 'vitest'
import { nextRound } from './rounds'

const daily = { weekdays: '1,2,3,4,5,6,7', start_time: '08:00', loop_mode: 'full_round' as const, loop_count: 1, loop_interval_min: 120 }
/**
 * The text has no zone, so it is read as local time, just as `roundsOf` sets the hours of a day.
 */
const seconds = (time: string) => new Date(time).getTime() / 1000

/** 2031-03-07 is a Friday. */
it.each([
  ['later today', {}, '07T07:59', '07T07:58', '07T08:00'],
  ['up to an hour late', {}, '07T07:59', '07T08:40', '07T08:00'],
  ['on the next day when more than an hour late', {}, '07T07:59', '07T09:01', '08T08:00'],
  ['once a day', {}, '07T08:00', '07T08:00', '08T08:00'],
  ['again after the loop interval', { loop_count: 3 }, '07T10:00', '07T10:05', '07T12:00'],
  ['on another day', { weekdays: '1' }, '07T07:00', '07T07:00', '10T08:00'],
  ['a week later', { weekdays: '5' }, '07T08:00', '07T08:00', '14T08:00'],
  ['after midnight of a selected day', { weekdays: '5', start_time: '23:00', loop_count: 2 }, '07T23:00', '08T00:10', '08T01:00'],
  ['in chronological order', { start_time: '00:30', loop_count: 10, loop_interval_min: 143 }, '07T21:59', '07T22:00', '08T00:30'],
])('starts a round %s', (_, plan, begun, now, next) => {
  expect(nextRound({ ...daily, ...plan }, seconds(`2031-03-${begun}`), seconds(`2031-03-${now}`))).toEqual({ at: seconds(`2031-03-${next}`), isTeaser: false })
})

it('sends the course once a day and then its teasers', () => {
  // In teaser mode a count of 1 makes two rounds: the full one at 08:00 and a teaser at 10:00.
  const plan = { ...daily, loop_mode: 'teaser' as const, loop_count: 1 }
  const now = seconds('2031-03-07T07:00')
  const first = nextRound(plan, now, now)!
  const second = nextRound(plan, first.at, first.at)!
  expect([first.isTeaser, second.isTeaser, second.at - first.at, nextRound(plan, second.at, second.at)?.isTeaser]).toEqual([false, true, 7200, false])
})
