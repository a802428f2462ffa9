/*
 * Checks the order of the tabs and the places in which a reply may hold its categories.
 */
import { expect, it } from 'vitest'
import { categoriesIn, contentPayloadOf, pickTabsFromTypes } from './categories'

const row = (id: number | string, pid: number | string, sequence: number | string) => ({ id, pid, sequence, name: '' })

// In the first case row 4 is left out despite its sequence 99, because its parent is 1. Row 2
// leads with 9, and "3" precedes 1 as the higher id at equal sequence 5.
it.each([
  ['the top level, by sequence and the newest first', [row(1, 0, 5), row('3', '0', '5'), row(2, 0, 9), row(4, 1, 99)], [2, '3', 1]],
  ['all, when none is at the top level', [row(1, 7, 1), row(2, 7, 2)], [2, 1]],
  ['none', [], []],
])('tabs: %s', (_, rows, ids) => expect(pickTabsFromTypes(rows).map(({ id }) => id)).toEqual(ids))

it.each([
  [{ data: { categorys: [row(1, 0, 0)] } }],
  [{ message: { category: { a: row(1, 0, 0) } }, data: 'x' }],
  [{ data: { categories: [row(1, 0, 0)] }, message: 'ok' }],
])('reads the categories of %j', reply => expect(categoriesIn(contentPayloadOf(reply))).toEqual([row(1, 0, 0)]))
