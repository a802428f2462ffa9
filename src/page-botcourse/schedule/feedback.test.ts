/*
 * Checks the wording of round times and of the message after saving, with fixed times instead of
 * the clock.
 */
import { expect, it } from 'vitest'
import { buildScheduleSaveFeedback, formatScheduleOccurrence } from './feedback'

/**
 * A time without a zone is read as local time. The functions take seconds, hence the division.
 */
const seconds = (time: string) => new Date(time).getTime() / 1000

it.each([
  ['2031-03-31T08:05', '今天 3月31日 08:05'],
  ['2031-04-01T20:00', '明天 4月1日 20:00'],
  ['2031-04-02T20:00', '4月2日 20:00'],
  ['2031-03-30T20:00', '3月30日 20:00'],
  ['2032-01-01T00:00', '2032年1月1日 00:00'],
])('formats %s as %s', (when, words) => {
  expect(formatScheduleOccurrence(seconds(when), seconds('2031-03-31T07:00'))).toBe(words)
})

/**
 * One day after this is 1 January, so "明天" has to work across the end of the year, and without
 * naming the year.
 */
const now = seconds('2031-12-31T07:00')
// 'toString' is inherited by every object but is no status, so it must fall back like an unknown
// one.
it.each([
  ['scheduled', 1, '已保存，下次转播 明天 1月1日 07:00', '排程已保存'],
  ['primed', 1, '已保存，本轮已准备，明天 1月1日 07:00', '已保存，本轮已准备'],
  ['recovered_due', 1, '已保存，已恢复本轮转播', '已保存，已恢复本轮转播'],
  ['disabled', 0, '排程已保存，自动转播已关闭', '排程已保存，自动转播已关闭'],
  ['toString', 1, '已保存，下次转播 明天 1月1日 07:00', '排程已保存'],
  [undefined, 0, '排程已保存', '排程已保存'],
])('the message for a schedule with the status %s', (prime_status, enabled, withTime, without) => {
  expect(buildScheduleSaveFeedback({ prime_status, next_round_at: now + 86_400, server_now: now }, enabled)).toBe(withTime)
  expect(buildScheduleSaveFeedback({ prime_status, next_round_at: 0, server_now: now }, enabled)).toBe(without)
  expect(buildScheduleSaveFeedback(null, enabled)).toBe('排程已保存')
})
