/*
 * Tests how rows become tasks and what is derived from them: the countdown, the time line, the
 * match with a day and the reason against confirming. Rows are shaped first, because `readTask`
 * relies on shaped fields. The countdown cases pass a fixed time, so they don't depend on the
 * clock.
 */
import { expect, it } from 'vitest'
import { shapeOf } from '@/core/shapes'
import type { TaskRow } from './recommend.dto'
import { confirmError, isOnDay, readTask, timeLine } from './task'

const now = new Date('2026-03-01T12:00').getTime()
const arrived = (fields: object) => shapeOf<TaskRow>().take(fields)
const inDays = (days: number) => now + days * 86_400_000

it('reads the id and the card\'s owner from either field', () => {
  // Without a `target_id` the owner is the `uid`, here 5. The fraction of `tousutime` is cut off
  // before formatting.
  const task = readTask(arrived({ task_id: 7, uid: 5, task_type: 1, task_status: -1, tousutime: 1772330400.52 }), now)
  expect(task).toMatchObject({ id: 7, uid: 5, owner: 5, type: 1, status: -1 })
  expect(task.complaint.time).toMatch(/^\d{4}-\d\d-\d\d \d\d:\d\d$/)
  expect(timeLine(task)).toBe('任务时间：暂无')
  expect(readTask(arrived({ id: 3, task_id: 9, target_id: 4, uid: 5, tousutime: '昨天' }))).toMatchObject({ id: 3, owner: 4, complaint: { time: '昨天' } })
})

// The limit is 15 days, so 14 keep the countdown and 16 drop it. A past date counts as near, while
// an unreadable one gives NaN, for which the comparison is false.
it.each([
  ['no deadline', undefined, '3天'],
  ['seconds', Math.floor(inDays(14) / 1000), '3天'],
  ['seconds as a text', String(Math.floor(inDays(16) / 1000)), undefined],
  ['a date that has passed', '2026-02-01 10:00', '3天'],
  ['a date that can\'t be read', 'soon', undefined],
])('shows the countdown with %s: %s', (_, deadline_time, shown) => {
  expect(readTask(arrived({ deadline_time, countdown: '3天' }), now).countdown).toBe(shown)
})

// The parts are compared as numbers: 3 equals 03, but 12 doesn't pass for 1.
it.each([
  ['2026.3.1 09:10', '2026-03-01', true],
  ['2026.03.01 09:10', '2026-03-01', true],
  ['2026.3.12 09:10', '2026-03-01', false],
  ['', '2026-03-01', false],
])('"%s" lies on %s: %s', (time, day, isOn) => expect(isOnDay(time, day)).toBe(isOn))

// The id is set, so the status alone decides; 0 and 9 share the general refusal.
it.each([[0, '当前状态不允许确认'], [1, ''], [2, '该任务已完成，无需重复确认'], [4, '投诉状态下的任务无法确认'], [9, '当前状态不允许确认']])(
  'a task with the status %i can be confirmed unless: %s',
  (status, error) => expect(confirmError({ id: 1, status })).toBe(error),
)
