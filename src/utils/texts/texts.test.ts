/*
 * Checks the formatters against exact texts, mostly in tables whose rows each run as a test,
 * including rounding at halves and unusable input.
 */
import { expect, it } from 'vitest'
import { formatDate, safeValue } from './dateText'
import { decimals, displayNum, displayText, formatCompactK, formatLocaleInt, formatTraffic, numberText } from './numberText'

// -0.5 truncates to -0, which `String` writes without the sign.
it.each([
  [displayNum, 12.9, '12'],
  [displayNum, '-3.7', '-3'],
  [displayNum, -0.5, '0'],
  [displayNum, 'x', '0'],
  [displayText, 0, '0'],
  [displayText, '', '--'],
  [formatCompactK, 2000, '2k'],
  [formatCompactK, 1500, '1.5k'],
  [formatCompactK, 999, '1.0k'],
  [formatCompactK, 1, '0.0k'],
  [formatCompactK, -5, '0'],
  [formatLocaleInt, '1234567.891', '1,234,567.891'],
  [formatLocaleInt, null, '0'],
  [formatTraffic, 1234567.9, '1,234,567'],
])('%o of %j is %j', (format, value, text) => expect(format(value)).toBe(text))

it('writes dates with two digits, in local time', () => {
  // 23:00 local time is already the next day in UTC for zones west of it, so a UTC reading would
  // fail there.
  expect(formatDate(new Date(2024, 0, 5, 23))).toBe('2024-01-05')
  expect(formatDate('2024-01-05')).toBe('2024-01-05')
  expect(formatDate('soon')).toBe('')
})

it('accepts 0 as a value', () => {
  expect(safeValue(0, 5)).toBe(0)
  expect(safeValue('', 5)).toBe(5)
})

// 0.125 scales to exactly 12.5, a half, and is raised to 13.
it.each([[4.25, 1, '4.3'], [1.005, 2, '1.00'], [0.125, 2, '0.13'], [-0.125, 2, '-0.13'], [1.5, 2, '1.50']])('decimals: %d with %i decimals is %s', (value, places, text) => expect(decimals(value, places)).toBe(text))
// 100 first becomes "100.00"; the point keeps the trimming away from the whole number's zeros.
it.each([[2, '2'], [0.5, '0.5'], [1.255, '1.25'], [100, '100'], [0, '0'], [-0.5, '-0.5'], ['x', '0']])('numberText: %s is %s', (value, text) => expect(numberText(value)).toBe(text))
