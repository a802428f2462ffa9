/*
 * Checks which parts of a sparsely filled list are asked for when a range of places comes into
 * sight. A row's uid is 1000 plus its place, so the expected cursors can be worked out by hand.
 */
import { expect, it } from 'vitest'
import { expandRow } from '@/core/contactsCompact'
import { missingParts, type SparseGroup } from './missingParts'

/** Each row's uid is its place under its letter, and 1000. */
function group(letter: string, count: number, ...known: [number, number][]): SparseGroup {
  // Ranges are half-open: [0, 200] covers the places 0 to 199.
  const isKnown = (place: number) => known.some(([from, to]) => place >= from && place < to)
  return { letter, list: Array.from({ length: count }, (_, place) => isKnown(place) ? expandRow({ u: 1000 + place, l: letter, r: '', a: '' }) : undefined) }
}

const first: [number, number] = [0, 200]
const last: [number, number] = [1100, 1600]

it.each([
  ['each letter that is in sight', [], 0, 8, [{ letter: 'A', start: 0, cursor: 'i' }, { letter: 'B', start: 0, cursor: 'i' }]],
  ['nothing that is there', [first], 3, 203, []],
  ['nothing beyond the last row', [], 1608, 2000, []],
  ['what follows', [first], 3, 204, [{ letter: 'B', start: 200, cursor: 'a:1199' }]],
  ['a letter\'s last rows, and small letters whole', [first], 1602, 1608, [{ letter: 'B', end: 1600, cursor: 'b:2147483647' }, { letter: '#', start: 0, cursor: 'i' }]],
  ['what comes before', [first, last], 1000, 1010, [{ letter: 'B', end: 1100, cursor: 'b:2100' }]],
  ['the nearer side of a gap', [first, last], 400, 1200, [{ letter: 'B', start: 200, cursor: 'a:1199' }]],
])('asks for %s', (_, known, from, to, parts) => {
  // A has the places 0 to 2, B 3 to 1602 and # 1603 to 1607. With B's first 200 rows known, 3 to
  // 203 is complete, while 204 adds B's place 200.
  const groups = [group('A', 3, ...from ? [[0, 3] as [number, number]] : []), group('B', 1600, ...known as [number, number][]), group('#', 5)]
  expect(missingParts(groups, from, to, 200)).toEqual(parts)
})
