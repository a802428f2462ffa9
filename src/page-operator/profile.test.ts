import { expect, it } from 'vitest'
import { decimals, numberText } from '@/shared/money'
import { ratingText } from './profile'

it.each([[4.25, 1, '4.3'], [1.005, 2, '1.00'], [0.125, 2, '0.13'], [-0.125, 2, '-0.13'], [1.5, 2, '1.50']])('%d to %i places', (value, places, text) => expect(decimals(value, places)).toBe(text))
it.each([[2, '2'], [0.5, '0.5'], [1.255, '1.25'], [100, '100'], [0, '0'], [-0.5, '-0.5'], ['x', '0']])('number %s', (value, text) => expect(numberText(value)).toBe(text))
it.each([[4.25, '4.3'], [0, '0.0'], [-1, '0.0'], [undefined, '0.0']])('rating %s', (value, text) => expect(ratingText(value)).toBe(text))
