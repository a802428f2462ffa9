/*
 * Checks rounding to one decimal and "0.0" for unusable ratings.
 */
import { expect, it } from 'vitest'
import { ratingText } from './profile'

it.each([[4.25, '4.3'], [0, '0.0'], [-1, '0.0'], [undefined, '0.0']])('rating %s', (value, text) => expect(ratingText(value)).toBe(text))
