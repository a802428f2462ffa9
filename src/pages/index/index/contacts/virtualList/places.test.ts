/*
 * Checks the arithmetic that gives loaded rows their place in the full list, and the choice of
 * what to load next. With the buckets below, the heading A is cell 0, B is cell 21, C is cell
 * 2022, and the list ends at 2028; the expected numbers follow from these. The helpers turn short
 * strings into placed rows, and a cell number into a view of ten cells.
 */
import { expect, it } from 'vitest'
import { expandRow } from '@/shared/contactsCompact'
import type { ContactRenderRow } from '@/store/contactsDirectory/contactsDirectory.dto'
import { gatherRows } from './gatherRows'
import { cellsOf, missingCell, type PlacedRows, placeRows, topInRevision, requestForCell } from './places'

/** A friend's uid is 10000 for each letter up to their own, plus their index in it. */
const buckets = [{ l: 'A', c: 20 }, { l: 'B', c: 2000 }, { l: 'C', c: 5 }]
const uidOf = (letter: string, place: number) => (letter.charCodeAt(0) - 64) * 10_000 + place

/** "B 3-5" stands for the heading and the friends 3 to 5 of the letter B. */
const rowsOf = (...parts: string[]): ContactRenderRow[] => parts.flatMap((part) => {
  const [letter = '', range = ''] = part.split(' ')
  const [from = 0, to = 0] = range.split('-').map(Number)
  const contacts = Array.from({ length: to - from + 1 }, (_, at): ContactRenderRow => {
    const row = expandRow({ u: uidOf(letter, from + at), l: letter, r: '', a: '' })
    return { rowType: 'contact', qv_stable_key: `c:${letter}:${row.fuid}`, ...row }
  })
  return [{ rowType: 'header', qv_stable_key: `h:${letter}`, letter }, ...contacts]
})
/**
 * The place comes from a second heading, or else the first row counts as the start of its letter.
 * So a range from the middle of B needs "C 0-4" after it.
 */
const placed = (...parts: string[]): PlacedRows => ({ revision: '1', buckets, rows: rowsOf(...parts), spacerHeight: placeRows(rowsOf(...parts), buckets) })
const view = (cell: number) => ({ top: cell * 64, height: 640 })

// In the second segment the heading C is row 501, so the rows start at cell 2022 - 501 = 1521. The
// heading B covers a friend there, so the range starts at 1522.
it('gives each row the same position in every segment', () => {
  expect(cellsOf(placed('B 0-199'))).toEqual({ from: 21, to: 222 })
  expect(cellsOf(placed('B 1500-1999', 'C 0-4'))).toEqual({ from: 1522, to: 2028 })
  const next = rowsOf('B 150-300')
  expect(placeRows(next, buckets, placed('B 0-199').rows, 21 * 64)).toBe((22 + 150 - 1) * 64)
})

it.each([
  ['rows that the directory no longer provides stay', ['A 0-19', 'B 0-199'], ['B 0-499'], 0, 0, 522],
  ['rows are added above', ['B 1900-1999', 'C 0-4'], ['B 1400-1999'], 1950, 1422, 2028],
  ['known rows change nothing', ['A 0-19', 'B 0-199'], ['B 50-100'], 0, 0, 222],
  ['only the next letter is provided', ['A 0-19'], ['B 0-199'], 0, 0, 222],
  ['only the previous letter is provided', ['B 0-199'], ['A 0-19'], 50, 0, 222],
  ['a jump replaces the rows', ['A 0-19'], ['C 0-4'], 2022, 2022, 2028],
  ['unless the old rows fill the screen', ['A 0-19', 'B 0-100'], ['C 0-4'], 5, 0, 123],
])('gathers rows: %s', (_, old, added, cell, from, to) => {
  expect(cellsOf(gatherRows(placed(...old), rowsOf(...added), view(cell)))).toEqual({ from, to })
})

// Together these are 1901 rows, 397 more than the limit. The end stays at 22 + 1899 + 1 = 1922, so
// the rows far above the screen are the ones to go.
it('keeps the rows near the screen when it reaches the limit', () => {
  const all = gatherRows(placed('B 0-1400'), rowsOf('B 900-1899'), view(1300))
  expect([all.rows.length, cellsOf(all).to]).toEqual([1504, 1922])
})

it.each([
  ['the visible cells after a jump', ['A 0-19'], 1000, 1000],
  ['the next rows in advance', ['A 0-19', 'B 0-199'], 0, 222],
  ['the previous rows in advance', ['B 1300-1999', 'C 0-4'], 1500, 1321],
  ['nothing while the missing rows are far away', ['B 0-900'], 400, undefined],
  ['nothing beyond the end of the list', ['B 1000-1999', 'C 0-4'], 2020, undefined],
])('loads %s', (_, rows, cell, missing) => {
  expect(missingCell(placed(...rows), view(cell))).toBe(missing)
})

// The segment is what the directory can extend, and may differ from the placed rows. For cell
// 1900, C is 122 cells away and the segment 1678, so C wins.
it.each([
  ['the loaded rows', 222, 30, { edge: 'after' }],
  ['the visible letter, if it is nearer', 222, 30, { letter: 'B' }, { from: 2022, to: 2028 }],
  ['the start of a letter', 2022, 2022, { letter: 'C' }],
  ['the next letter', 1900, 1895, { letter: 'C' }],
  ['the nearest rows', 900, 900, { edge: 'after' }],
])('continues from %s', (_, cell, top, request, segment = { from: 21, to: 222 }) => {
  expect(requestForCell(cell, segment, placed('B 0-199'), view(top))).toEqual(request)
})

// A has lost two friends, so B moves up two cells. Without B's rows, the distance from its heading
// gives the same result.
it('converts the scroll position to another revision', () => {
  const newer = (...parts: string[]): PlacedRows => ({ revision: '2', buckets: [{ l: 'A', c: 18 }, ...buckets.slice(1)], rows: rowsOf(...parts), spacerHeight: 19 * 64 })
  const old = placed('B 0-199')
  expect(topInRevision(old, newer('B 0-199'), 50 * 64 + 10)).toBe(48 * 64 + 10)
  expect(topInRevision(old, newer('A 0-17'), 50 * 64 + 10)).toBe(48 * 64 + 10)
  expect(topInRevision(old, newer('B 0-199'), -100)).toBe(-100)
  expect(topInRevision(old, newer('B 0-199'), 5 * 64)).toBe(5 * 64)
})
