import { expect, it } from 'vitest'
import { isJsonString } from './values'

it.each([
  ['[]', true],
  ['{"a":1}', true],
  ['1', false],
  ['"a"', false],
  ['null', false],
  ['{', false],
])('%s is a JSON record or list: %s', (text, result) => expect(isJsonString(text)).toBe(result))
