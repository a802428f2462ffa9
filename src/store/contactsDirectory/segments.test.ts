/*
 * Checks the functions that turn loaded contact pages into the displayed segment. `page` builds a
 * page through `createContactPage`, `collect` keys pages as the store does, and `letters` spells
 * the keys of first pages, so an expected result can be written as a string of letters.
 */
import { expect, it } from 'vitest'
import type { ContactPage } from './contactsDirectory.dto'
import { createContactPage } from './format'
import { adjacentBucket, firstPageKeyForLetter, flattenContactPages, mergeContactPageKeys } from './segments'

/**
 * Rows run from `from` up to but not including `to`: `page('A', 1, 3)` holds uids 1 and 2.
 */
function page(letter: string, from: number, to: number, { revision = '1', name = 'x', afterFuid = 0 } = {}): ContactPage {
  const rows = Array.from({ length: to - from }, (_, at) => ({ u: from + at, l: letter, r: name, a: '' }))
  // C is the letter that reports more rows after it, which lets a test tell where `hasAfter` comes
  // from.
  const window = { ok: true, stale: false, revision, l: letter, rows, first_fuid: from, last_fuid: to - 1, has_before: Boolean(afterFuid), has_after: letter === 'C', checksum: '0'.repeat(64) }
  return createContactPage(12, window, { afterFuid })
}

const collect = (...pages: ContactPage[]) => new Map(pages.map(page => [page.key, page]))
const letters = (...names: string[]) => names.map(name => `12:1:${name}:i`)

it('shows each friend once, with one heading for each letter', () => {
  // Uid 2 is in both A pages. The page named later in the key list wins, hence the remark "newer".
  const pages = collect(page('#', 5, 7), page('A', 1, 3), page('A', 2, 4, { afterFuid: 1, name: 'newer' }))
  // "gone" has no page in the map, and such keys are skipped without an error.
  const { renderRows, ...rest } = flattenContactPages([...pages.keys(), 'gone'], pages)
  expect(renderRows.map(row => row.qv_stable_key)).toEqual(['h:A', 'c:A:1', 'c:A:2', 'c:A:3', 'h:#', 'c:#:5', 'c:#:6'])
  expect(renderRows[2]).toMatchObject({ rowType: 'contact', fuid: 2, remark: 'newer' })
  expect(rest).toMatchObject({ contactCount: 5, firstFuid: 1, lastFuid: 6, firstLetter: 'A', lastLetter: '#', hasBefore: false, hasAfter: false })
  expect(flattenContactPages([], pages)).toEqual({ pageKeys: [], renderRows: [], contactCount: 0, firstFuid: 0, lastFuid: 0, firstLetter: '', lastLetter: '', hasBefore: false, hasAfter: false })
})

it('removes friends beyond the limit from the end', () => {
  const pages = collect(page('A', 1, 401), page('C', 1001, 1401))
  // The 400 rows of A leave room for 100 of C, uids 1001 to 1100. `hasAfter` is taken from the C
  // page, not from the cut.
  expect(flattenContactPages([...pages.keys()], pages, { maxContacts: 500 })).toMatchObject({ contactCount: 500, lastFuid: 1100, lastLetter: 'C', hasAfter: true })
})

/**
 * Each letter has 300 friends, so four pages make 1200 and stay below the default of 1500; the
 * page limit alone decides unless a case sets `maxContacts`. The second A page differs in its
 * revision.
 */
const pages = collect(...[...'ABCDE'].map((letter, place) => page(letter, 1 + place * 300, 301 + place * 300)), page('A', 1, 5, { revision: '2' }))

it.each<[string, string, string, 'append' | 'prepend' | 'replace', string, number?]>([
  ['a fifth page at the end replaces the first', 'ABCD', 'E', 'append', 'BCDE'],
  ['a fifth page at the top replaces the last', 'BCDE', 'A', 'prepend', 'ABCD'],
  ['too many friends replace more pages', 'AB', 'C', 'append', 'BC', 700],
  ['the new page always stays', 'AB', 'C', 'append', 'C', 100],
  ['duplicate pages count once', 'ABAB', 'B', 'append', 'AB'],
  ['"replace" keeps only the new page', 'AB', 'C', 'replace', 'C'],
])('%s', (_, before, added, mode, after, maxContacts) => {
  // With a limit of 700, A, B and C have 900 friends, so A goes and 600 remain. With 100, even C
  // alone is too large, but the last page is never removed.
  expect(mergeContactPageKeys(letters(...before), letters(added)[0]!, mode, pages, { maxContacts })).toEqual(letters(...after))
})

it('never mixes revisions, and rejects a page that isn\'t loaded', () => {
  expect(mergeContactPageKeys(letters('A', 'B'), '12:2:A:i', 'append', pages)).toEqual(['12:2:A:i'])
  expect(() => mergeContactPageKeys([], 'gone', 'append', pages)).toThrow('missing_contact_page')
})

it('finds adjacent letters and the first page of a letter', () => {
  const buckets = ['A', 'C', '#'].map(l => ({ l, c: 1 }))
  // Lower case "c" finds C. "#" has nothing after it, and B isn't among the buckets, so both give
  // an empty string.
  expect([adjacentBucket(buckets, 'c', 'after'), adjacentBucket(buckets, 'C', 'before'), adjacentBucket(buckets, '#', 'after'), adjacentBucket(buckets, 'B', 'after')]).toEqual(['#', 'A', '', ''])
  const later = collect(page('A', 5, 9, { afterFuid: 4 }))
  // The page in `later` starts after uid 4, so its key differs from that of the letter's first
  // page.
  expect([firstPageKeyForLetter(pages, 12, '1', 'a'), firstPageKeyForLetter(later, 12, '1', 'A')]).toEqual(['12:1:A:i', ''])
})
