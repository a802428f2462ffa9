/*
 * Checks which texts count as JSON records or lists, and that values of a wrong type, even ones
 * that String() throws for, read as '' and 0.
 */
import { expect, it } from 'vitest'
import { isJsonString, textOf, toInteger } from './values'

it.each([
  ['[]', true],
  ['{"a":1}', true],
  ['1', false],
  ['"a"', false],
  ['null', false],
  ['{', false],
])('%s is a JSON record or list: %s', (text, result) => expect(isJsonString(text)).toBe(result))

it.each([
  ['a text', '7 ', '7 ', 7],
  ['a number', 7, '7', 7],
  ['a record that can’t be converted', { toString: 1 }, '', 0],
  ['a list with such a record', [{ toString: 1 }], '', 0],
  ['a switch', true, '', 0],
  ['nothing', null, '', 0],
])('reads %s as text and as integer', (_, value, text, integer) => expect([textOf(value), toInteger(value)]).toEqual([text, integer]))
