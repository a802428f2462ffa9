/*
 * Checks which questions `missingParts` asks for a range of the list, given the pages that are
 * loaded already.
 */
import { expect, it } from 'vitest'
import { expandRow } from '@/core/contactsCompact'
import { missingParts } from './loadedPages'

/** Each row's uid is its place under its letter, and 1000. */
function page(letter: string, start: number, end: number) {
  const rows = Array.from({ length: end - start }, (_, at) => expandRow({ u: 1000 + start + at, l: letter, r: '', a: '' }))
  return { letter, start, rows }
}

/**
 * In the whole list "A" takes places 0 to 2, "B" 3 to 1602 and "#" 1603 to 1607. The pages of "B"
 * leave a gap from 200 to 1099 under that letter.
 */
const buckets = [{ l: 'A', c: 3 }, { l: 'B', c: 1600 }, { l: '#', c: 5 }]
const [first, second] = [page('B', 0, 200), page('B', 1100, 1600)]

// The range excludes its end: 3 to 203 is exactly the first page, while 204 needs one row more.
it.each([
  ['each letter that is in sight', [], 0, 8, [{ letter: 'A', start: 0, cursor: 'i' }, { letter: 'B', start: 0, cursor: 'i' }]],
  ['nothing that is there', [first], 3, 203, []],
  ['nothing beyond the last row', [], 1608, 2000, []],
  ['what follows', [first], 3, 204, [{ letter: 'B', start: 200, cursor: 'a:1199' }]],
  ['a letter\'s last rows', [first], 1602, 1604, [{ letter: 'B', end: 1600, cursor: 'b:2147483647' }, { letter: '#', start: 0, cursor: 'i' }]],
  ['what comes before', [first, second], 1000, 1010, [{ letter: 'B', end: 1100, cursor: 'b:2100' }]],
  ['the nearer side of a gap', [first, second], 400, 1200, [{ letter: 'B', start: 200, cursor: 'a:1199' }]],
])('asks for %s', (_, pages, from, to, questions) => {
  expect(missingParts({ revision: '1', total: 1608, buckets, page_size: 200, max_page_size: 500 }, pages, from, to)).toEqual(questions)
})
