/*
 * Checks the conversion of amounts to whole cents and back.
 */
import { expect, it } from 'vitest'
import { centsText, toCents } from './money'

// In floating point 4.35 * 100 is just below 435, so truncating it would lose a cent.
it.each([
  ['12.5', 1250],
  ['0.07', 7],
  ['-3', -300],
  [1.1, 110],
  [4.35, 435],
  ['12.300', 1230],
  ['12.345', undefined],
  ['', undefined],
  ['1e3', undefined],
])('reads %j as %j cents', (amount, cents) => expect(toCents(amount)).toBe(cents))

it.each([[1250, '12.50'], [7, '0.07'], [-5, '-0.05'], [100000000, '1000000.00']])('writes %i cents as %s', (cents, text) => {
  expect(centsText(cents)).toBe(text)
})
