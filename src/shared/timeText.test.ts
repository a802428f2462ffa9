/*
 * Checks the wording of message times against a frozen clock, and the text of call durations at
 * their limits.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { formatDuration, gmTime } from './timeText'

afterEach(() => { vi.useRealTimers() })

it.each([
  ['2024-05-10T12:00:00', '2024-05-10T11:59:55', '刚刚'],
  ['2024-05-10T12:00:00', '2024-05-11T11:00:00', '刚刚'],
  ['2024-05-10T22:00:00', '2024-05-10T20:00:00', '晚上20:00'],
  ['2024-05-10T22:00:00', '2024-05-10T19:59:00', '19:59'],
  ['2024-05-10T12:00:00', '2024-05-09T08:05:00', '昨天 8:05'],
  ['2024-05-01T12:00:00', '2024-04-30T08:05:00', '4月30日 8:05'],
  ['2024-05-10T12:00:00', '2023-03-03T09:07:00', '2023年3月3日 9:07'],
])('at %s the time %s reads %s', (now, time, text) => {
  // Neither date has an offset, so both are parsed in the machine's own time zone. gmTime takes
  // its present from Date.now(), which the fake timers fix.
  vi.useFakeTimers({ now: new Date(now) })
  expect(gmTime(new Date(time).getTime() / 1000)).toBe(text)
})

it.each([
  [-5, '0:01'],
  [0, '0:01'],
  [59.9, '0:59'],
  [754, '12:34'],
  [3599, '59:59'],
  [3600, '1:00:00'],
  [36_309, '10:05:09'],
])('%d seconds of a call read %s', (seconds, text) => expect(formatDuration(seconds)).toBe(text))
