/*
 * Checks how replies of different shapes become a short text for the member, and how these texts
 * are counted.
 */
import { expect, it } from 'vitest'
import { failReasonOf, formatFailReasons } from './failReason'

// In 14290 the digits 429 have no word boundary around them, so the pattern for limits doesn't
// match. Status 0 is falsy and ends in the general text.
it.each([
  ['no reply', undefined, '网络或接口无响应'],
  ['a limit', { message: 'Error 429: slow down' }, '发送过快，请稍后重试'],
  ['a number with the same digits', { message: '订单14290无效' }, '订单14290无效'],
  ['a failed transport', { errMsg: 'request:fail abort' }, '网络或接口无响应'],
  ['an error page', '<!DOCTYPE html><html><body>502</body></html>', '发送失败'],
  ['a long story', { msg: '长'.repeat(100) }, `${'长'.repeat(60)}...`],
  ['no words', { status: 0 }, '发送失败'],
])('the reason for %s', (_, reply, text) => expect(failReasonOf(reply)).toBe(text))

it('lists the three most frequent reasons', () => {
  // 甲, 丙 and 丁 tie at one; the stable sort keeps their order, and 丁 falls off as the fourth.
  expect(formatFailReasons(['甲', '乙', '丙', '乙', '丁'])).toBe('乙 2人；甲 1人；丙 1人')
})
