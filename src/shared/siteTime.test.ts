/*
 * Checks that displayed times and mute hours follow the site's time zone instead of the machine's.
 */
import { afterEach, expect, it } from 'vitest'
import { isWithinSchedule } from './groups/muteSchedule'
import { keepSiteTime, siteDate } from './siteTime'
import { gmTime } from './timeText'

// The zone is module state, so it would leak into later tests.
afterEach(() => keepSiteTime(Intl.DateTimeFormat().resolvedOptions().timeZone))

it.each([
  ['Asia/Shanghai', '22:30', true],
  ['America/New_York', '9:30', false],
])('uses the hours of %s', (zone, text, isNight) => {
  keepSiteTime(zone)
  // New York is at UTC-4 on this date, so 13:30 UTC is 9:30.
  const evening = Date.UTC(2026, 2, 9, 14, 30) - (zone === 'America/New_York' ? 3600_000 : 0)
  expect(gmTime(evening / 1000, evening + 60_000)).toContain(text)
  expect(isWithinSchedule(22 * 60, 6 * 60, siteDate(evening))).toBe(isNight)
})
