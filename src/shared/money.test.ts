import { expect, it } from 'vitest'
import { centsText, decimals, exchange, numberText, toCents } from './money'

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

it.each([
  [10, 0.85, 3, { gross: 8.5, fee: 0.26, net: 8.24 }],
  [7, 0.1, 5, { gross: 0.7, fee: 0.04, net: 0.66 }],
  [1.005, 1, 0, { gross: 1, fee: 0, net: 1 }],
  [100, 1, 150, { gross: 100, fee: 100, net: 0 }],
])('exchanges %d points at %d less %i percent', (points, ratio, rate, result) => expect(exchange(points, ratio, rate)).toEqual(result))

it.each([[4.25, 1, '4.3'], [1.005, 2, '1.00'], [0.125, 2, '0.13'], [-0.125, 2, '-0.13'], [1.5, 2, '1.50']])('writes %d with %i decimals', (value, places, text) => expect(decimals(value, places)).toBe(text))

it.each([[2, '2'], [0.5, '0.5'], [1.255, '1.25'], [100, '100'], [0, '0'], [-0.5, '-0.5'], ['x', '0']])('writes the number %s without trailing zeros', (value, text) => expect(numberText(value)).toBe(text))
