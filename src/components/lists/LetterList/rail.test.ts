/*
 * Checks the letters of the index bar and the item under a finger.
 */
import { expect, it } from 'vitest'
import { buildContactLetterRail, contactRailIndexFromY } from './rail'

it('enables the letters that have contacts, in alphabetical order', () => {
  // "AB" is no single letter and 2.5 no whole number, so both are left out.
  const buckets = [{ l: '#', c: 2 }, { l: ' b', c: 1 }, { l: 'a', c: 3 }, { l: 'C', c: 2.5 }, { l: 'AB', c: 1 }]
  expect(buildContactLetterRail(buckets).filter(({ disabled }) => !disabled)).toEqual([
    { letter: 'A', index: 0, count: 3, disabled: false },
    { letter: 'B', index: 1, count: 1, disabled: false },
    { letter: '#', index: 26, count: 2, disabled: false },
  ])
})

// At 219 px, 19 / 100 * 5 = 0.95 gives item 0; positions outside the bar are clamped to its ends.
it.each([[150, 0], [219, 0], [220, 1], [299, 4], [900, 4]])('finds the item under a finger at %i px', (y, index) => {
  expect(contactRailIndexFromY(y, 200, 100, 5)).toBe(index)
})
