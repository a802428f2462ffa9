/*
 * Runs `stylesAboveFloor` on small style sheets, one group that it must report and one that it
 * must let through. Most verdicts depend on the browsers in package.json, so raising those can
 * change them.
 */
import { expect, it } from 'vitest'
import { stylesAboveFloor } from './floorStyles'

it.each([
  ['a function', 'a { color: color-mix(in srgb, red, blue) }'],
  ['a unit', '@media (min-width: 1px) { a { width: 5cqw } }'],
  ['a keyword', 'a { overflow: clip }'],
  ['a property', 'a { rotate: 1deg }'],
  ['a selector', 'a:has(b) { color: red }'],
  ['a rule', '@container (min-width: 1px) { a { color: red } }'],
  ['a value whose variable defeats the fallback', 'a { height: 100vh; height: calc(100dvh - var(--bar)) }'],
])('finds %s', (_, css) => expect(stylesAboveFloor(css)).toHaveLength(1))

it.each([
  ['a fallback', 'a { overflow: hidden; overflow: clip }'],
  ['a prefix', 'a { -webkit-user-select: none; user-select: none }'],
  ['a question to the browser', '@supports selector(:has(b)) { a:has(b) { width: 5cqw } }'],
])('accepts what comes with %s', (_, css) => expect(stylesAboveFloor(css)).toEqual([]))
