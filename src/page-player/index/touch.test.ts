/*
 * Checks which gesture `meaningOf` reads from a finished touch, one row per case.
 */
import { expect, it } from 'vitest'
import { meaningOf } from './touch'

// On the 800 px screen, 288 px is a share of 0.36, just above the limit of 0.35. The slipped tap
// moves at 0.67 px per ms, but the tap check comes before the swipe check.
it.each([
  ['a quick flick up', { distance: -60, elapsed: 100 }, 'next'],
  ['a quick flick down', { distance: 60, elapsed: 100 }, 'previous'],
  ['a slow drag of 30 %', { distance: -240, elapsed: 1000 }, 'rest'],
  ['a slow drag of 36 %', { distance: -288, elapsed: 1000 }, 'next'],
  ['a flick with nowhere to go', { distance: -60, elapsed: 100, movable: false }, 'rest'],
  ['a tap', { distance: 0, elapsed: 90 }, 'tap'],
  ['a tap that slipped', { distance: 4, elapsed: 6 }, 'tap'],
  ['a finger that rested', { distance: 11, elapsed: 460 }, 'press'],
  ['a finger that rests no longer', { distance: -400, elapsed: 900, pressed: true }, 'rest'],
])('takes %s for what it is', (_, touch, meaning) => {
  expect(meaningOf({ height: 800, pressed: false, movable: true, ...touch })).toBe(meaning)
})
