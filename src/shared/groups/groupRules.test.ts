/*
 * Checks the rules for managing group members: who may act on whom, how a member's mute is stored
 * and worded, and when the daily mute hours apply. Times are passed in, so the results don't
 * depend on the clock.
 */
import { describe, expect, it } from 'vitest'
import { buildMemberActions } from './memberRules'
import { formatMuteRemaining, formatMuteUntilText, isValidForbiddenIndex, mutedUntil, notalkingToPresetIndex } from './mutes'
import { buildMuteText, formatHHMM, isWithinSchedule, minutesUntilNextEdge, parseHHMM } from './muteSchedule'

const [founder, manager, member] = [1, 2, 3]

// The columns are viewer, target, group and expected actions. `ismanager` of the group describes
// the viewer and counts only as true or 1, not as the text "1"; that of the target may be a text
// but needs status 1.
it.each([
  ['oneself', { userId: 1 }, { uid: 1 }, { uid: 1 }, []],
  ['nobody', { userId: 1 }, { uid: 0 }, { uid: 1 }, []],
  ['a member by a member', { userId: member }, { uid: 4 }, { uid: founder, ismanager: 0 }, ['mention']],
  ['a member by whom a text calls a manager', { userId: member }, { uid: 4 }, { uid: founder, ismanager: '1' }, ['mention']],
  ['the founder by a manager', { userId: manager }, { uid: founder }, { uid: founder, ismanager: 1 }, ['mention']],
  ['a manager by a manager', { userId: manager }, { uid: 5, ismanager: '1', status: 1 }, { uid: founder, ismanager: true }, ['mention']],
  ['a member by a manager', { userId: manager }, { uid: 4, status: 1 }, { uid: founder, ismanager: true }, ['remove', 'mute', 'mention']],
  ['a manager by the founder', { userId: '1' }, { uid: manager, ismanager: 1, status: 1 }, { uid: founder }, ['remove', 'mute', 'cancel_admin', 'mention']],
  ['a manager who has left, by the founder', { userId: 1 }, { uid: manager, ismanager: 1, status: 0 }, { uid: founder }, ['remove', 'mute', 'set_admin', 'mention']],
  ['a member of a group without a founder', { userId: 0 }, { uid: 4 }, { uid: 0 }, ['mention']],
])('actions for %s', (_, viewer, target, group, actions) => {
  expect(buildMemberActions(viewer, target, group)).toEqual(actions)
})

describe('a mute', () => {
  // Month 2 is March. No site time zone is set here, so local hours are expected in the texts.
  const now = new Date(2025, 2, 6, 9, 5).getTime() / 1000

  // Units are rounded down, so 7199 seconds give 1 hour, but less than a minute still shows as 1.
  // A mute ending exactly now is over.
  it.each([
    ['for good', '1', '永久', '当前状态：永久禁言中'],
    ['of two days', now + 2 * 86_400, '2天', '当前禁言至 2025-03-08 09:05（剩余 2 天）'],
    ['of nearly two hours', now + 7199, '1h', '当前禁言至 2025-03-06 11:04（剩余 1 小时）'],
    ['of half a minute', now + 30, '1分', '当前禁言至 2025-03-06 09:05（剩余 1 分钟）'],
    ['that is over', now, '', ''],
    ['that can\'t be read', 'x', '', ''],
    ['below zero', -5, '', ''],
    ['that is none', null, '', ''],
  ])('%s has its texts', (_, notalking, label, text) => {
    expect(formatMuteRemaining(notalking, now).label).toBe(label)
    expect(formatMuteUntilText(notalking, now)).toBe(text)
  })

  it('is chosen by the index of a preset', () => {
    expect([0, 1, 7].map(index => mutedUntil(index, now))).toEqual([0, now + 3600, 1])
    // A running mute matches no preset and gives 0, just like none.
    expect(['1', now + 60, 0].map(notalkingToPresetIndex)).toEqual([7, 0, 0])
    // The text "3" fails because only real integers from 0 to 7 pass.
    expect([0, 7, 8, -1, 1.5, '3'].map(isValidForbiddenIndex)).toEqual([true, true, false, false, false, false])
  })
})

describe('the mute schedule of a group', () => {
  // Without a zone suffix, the text is read as local time, which is what the schedule reads back.
  const at = (time: string) => new Date(`2025-03-06T${time}`)

  // The start is included and the end is not. -10 and 2000 are clamped to 0 and 1440, which covers
  // the day, while 1440 to 0 matches no minute.
  it.each([
    ['past midnight', 1320, 360, ['23:30', '05:59'], ['06:00', '21:59']],
    ['within a day', 0, 360, ['00:00'], ['06:00']],
    ['the whole day', 360, 360, ['06:00', '05:59'], []],
    ['out of range', -10, 2000, ['00:00', '23:59'], []],
    ['none at all', 1440, 0, [], ['00:00', '23:59']],
  ])('%s', (_, start, end, inside, outside) => {
    // Keeps the times with a wrong result, so a failure names them.
    expect(inside.filter(time => !isWithinSchedule(start, end, at(time)))).toEqual([])
    expect(outside.filter(time => isWithinSchedule(start, end, at(time)))).toEqual([])
  })

  it('formats and parses times', () => {
    expect(buildMuteText(0, 360)).toBe('00:00-06:00 全体禁言中')
    expect(formatHHMM(1440)).toBe('24:00')
    expect(['7:05', '07:5', '24:00', '23:59'].map(parseHHMM)).toEqual([425, null, null, 1439])
    // At 06:00 the edge just reached counts as a full day away, so the next start wins: 1440 - 360
    // = 1080.
    expect(['05:59', '06:00'].map(time => minutesUntilNextEdge(0, 360, at(time)))).toEqual([1, 1080])
  })
})
