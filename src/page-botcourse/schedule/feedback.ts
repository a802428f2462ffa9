/*
 * Words the message shown after a schedule was saved. The server's status picks a pair of texts;
 * the one for a time is used only if it isn't empty and the next round has a valid start. Unknown
 * statuses and malformed replies still give a plain message.
 */
import { siteDate } from '@/shared/siteTime'
import { twoDigits } from '@/shared/timeText'
import { isRecord } from '@/shared/values'
import type { PrimeStatus } from '../botcourse.dto'

/** The messages with and without the time of the next round. */
const texts: Record<PrimeStatus, readonly [withTime: string, without: string]> = {
  primed: ['已保存，本轮已准备，', '已保存，本轮已准备'],
  already_materialized: ['已保存，本轮已就绪，', '已保存，本轮已就绪'],
  repaired_partial: ['已保存，本轮已修复，', '已保存，本轮已修复'],
  recovered_due: ['', '已保存，已恢复本轮转播'],
  scheduled: ['已保存，下次转播 ', '排程已保存'],
  not_ready: ['', '排程已保存，补齐课程和群组后生效'],
  gated_due: ['', '排程已保存，自动播课权限暂不可用'],
  backlog_blocked: ['', '排程已保存，上一轮完成后继续'],
  disabled: ['', '排程已保存，自动转播已关闭'],
}

export function normalizePrimeStatus(value: unknown): PrimeStatus | '' {
  // Only the table's own keys count. With `in`, an inherited name such as 'toString' would pass as
  // a status.
  return typeof value === 'string' && Object.hasOwn(texts, value) ? value as PrimeStatus : ''
}

/**
 * 1700.9 gives 1700. Texts give 0 too, even '1700', because Number.isFinite doesn't convert them.
 */
const wholeSeconds = (value: unknown) => Number.isFinite(value) && Number(value) > 0 ? Math.floor(Number(value)) : 0

/** The start of a round, relative to `now` ("今天", "明天"). Both are in seconds. */
export function formatScheduleOccurrence(when: unknown, now: unknown): string {
  const seconds = wholeSeconds(when)
  // The empty text makes buildScheduleSaveFeedback choose the message without a time.
  if (!seconds)
    return ''
  const time = siteDate(seconds * 1000)
  // Without a valid server time the device's clock decides what today is.
  const today = siteDate((wholeSeconds(now) || Date.now() / 1000) * 1000)
  // Date carries surplus days over: 32 December becomes 1 January of the next year.
  const tomorrow = new Date(today.getFullYear(), today.getMonth(), today.getDate() + 1)
  const words = `${time.getMonth() + 1}月${time.getDate()}日 ${twoDigits(time.getHours())}:${twoDigits(time.getMinutes())}`
  if (time.toDateString() === today.toDateString())
    return `今天 ${words}`
  if (time.toDateString() === tomorrow.toDateString())
    return `明天 ${words}`
  return time.getFullYear() === today.getFullYear() ? words : `${time.getFullYear()}年${words}`
}

/** The message after a schedule was saved. */
export function buildScheduleSaveFeedback(reply: unknown, enabled: number): string {
  const { prime_status, next_round_at, server_now } = isRecord(reply) ? reply : {}
  // Without a known status, `enabled` decides which pair is tried.
  const [withTime, without] = texts[normalizePrimeStatus(prime_status) || (enabled === 1 ? 'scheduled' : 'disabled')]
  // An empty first text skips the time, so 'disabled' shows none even when the server sends one.
  const when = withTime && formatScheduleOccurrence(next_round_at, server_now)
  if (when)
    return withTime + when
  // An assumed status isn't stated as fact: with enabled 0 and no status the message doesn't say
  // that sending is switched off.
  return normalizePrimeStatus(prime_status) ? without : '排程已保存'
}
