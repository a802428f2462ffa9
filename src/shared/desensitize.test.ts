/*
 * Checks that masking twice with one key restores the text, since XOR undoes itself.
 */
import { expect, it } from 'vitest'
import { desensitize } from './desensitize'

it('restores the text with the same key', () => {
  const masked = decodeURIComponent(desensitize('123456', '78'))
  expect(masked).not.toBe('123456')
  expect(decodeURIComponent(desensitize(masked, '78'))).toBe('123456')
})
