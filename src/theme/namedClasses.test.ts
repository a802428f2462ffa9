/*
 * Checks that a string of class names is reduced to a known icon and known colour or shape
 * classes, with a default icon where none is named.
 */
import { expect, it } from 'vitest'
import { knownClasses, knownIcon } from './namedClasses'

it.each([
  ['fixed inset-0 z-20 opacity-0', 'cuIcon-link', ''],
  ['cuIcon-shop text-orange fixed', 'cuIcon-shop text-orange', 'text-orange'],
  ['i-ri-gift-line', 'i-ri-gift-line', ''],
  ['round bg-limegreen bg-gradual-blue', 'cuIcon-link round bg-limegreen bg-gradual-blue', 'round bg-limegreen bg-gradual-blue'],
  ['constructor', 'cuIcon-link', ''],
  [undefined, 'cuIcon-link', ''],
])('keeps of "%s" only icons and colours', (given, icon, classes) => {
  // "constructor" is a property that plain objects inherit, so the icon lookup must not mistake it
  // for an icon.
  expect([knownIcon(given), knownClasses(given)]).toEqual([icon, classes])
})
