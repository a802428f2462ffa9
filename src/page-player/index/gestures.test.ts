/*
 * Checks how distance, duration and context of a touch decide the gesture; negative distances are
 * moves upwards.
 */
import { expect, it } from 'vitest'
import { gestureOf } from './gestures'

it.each([
  ['a quick flick up', { distance: -60, elapsed: 100 }, 'next'],
  ['a quick flick down', { distance: 60, elapsed: 100 }, 'previous'],
  ['a slow drag of 30 %', { distance: -240, elapsed: 1000 }, 'rest'],
  ['a slow drag of 36 %', { distance: -288, elapsed: 1000 }, 'next'],
  ['a flick without other videos', { distance: -60, elapsed: 100, movable: false }, 'rest'],
  ['a tap', { distance: 0, elapsed: 90 }, 'tap'],
  ['a tap with a slight move', { distance: 4, elapsed: 6 }, 'tap'],
  ['a long press', { distance: 11, elapsed: 460 }, 'press'],
  ['a move after a long press', { distance: -400, elapsed: 900, pressed: true }, 'rest'],
])('recognises %s', (_, touch, gesture) => {
  // The height of 800 gives the percentages: 240 is 30 % and 288 is 36 %. `touch` is spread last,
  // so a case can override `pressed` or `movable`.
  expect(gestureOf({ height: 800, pressed: false, movable: true, ...touch })).toBe(gesture)
})
