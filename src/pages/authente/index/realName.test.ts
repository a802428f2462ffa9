/*
 * Pins the texts and limits of the pure helpers, with their fallbacks for zero, negative and
 * absent input.
 */
import { expect, it } from 'vitest'
import { accountLimit, defaultInfo, formatFeeText, hiddenNumber, noticeDuration } from './realName'

it.each([[1, '1元'], [1.5, '1.5元'], [0.05, '0.05元'], [10, '10元'], [0, '免费']])('a fee of %s reads %s', (fee, text) => {
  expect(formatFeeText(fee)).toBe(text)
})

// 2 is raised to the floor of 3 and 200 cut to the ceiling of 120, while -1 and undefined take the
// default of 15.
it.each([[2, 3], [200, 120], [-1, 15], [undefined, 15]])('a notice of speed %s scrolls in %i s', (speed, seconds) => {
  expect(noticeDuration(speed)).toBe(seconds)
})

it('reads the limit of accounts and hides the number', () => {
  expect([5, 0, undefined].map(limit => accountLimit({ ...defaultInfo, idcard_max_verified_accounts: limit }))).toEqual([5, 3, 3])
  expect(['110101199003071234', '123'].map(hiddenNumber)).toEqual(['************1234', '************'])
})
