/*
 * Checks that amounts convert to cents and back exactly, and that exchanges round at each step.
 */
import { expect, it } from 'vitest'
import { centsText, exchange, toCents } from './money'

// 4.35 * 100 falls just below 435 in floating point; parsing the digits avoids this.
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
])('toCents: %j is %j cents', (amount, cents) => expect(toCents(amount)).toBe(cents))

it.each([[1250, '12.50'], [7, '0.07'], [-5, '-0.05'], [100000000, '1000000.00']])('centsText: %i cents are %s', (cents, text) => {
  expect(centsText(cents)).toBe(text)
})

// 3 percent of 8.5 is 0.255, rounded to 0.26. A fee above the gross is capped at it.
it.each([
  [10, 0.85, 3, { gross: 8.5, fee: 0.26, net: 8.24 }],
  [7, 0.1, 5, { gross: 0.7, fee: 0.04, net: 0.66 }],
  [1.005, 1, 0, { gross: 1, fee: 0, net: 1 }],
  [100, 1, 150, { gross: 100, fee: 100, net: 0 }],
])('exchanges %d points at %d less %i percent', (points, ratio, rate, result) => expect(exchange(points, ratio, rate)).toEqual(result))
