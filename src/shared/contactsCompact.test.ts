/*
 * Checks how loosely typed friend rows become compact ones, and how digests and merges treat
 * unsorted, repeated or unchanged entries.
 */
import { expect, it } from 'vitest'
import { expandRow, fnv1a32, fuidsDigest, groupExpanded, mergeCompact, normalizeCompact, sortCompact } from './contactsCompact'

const row = (u: number, l: string, r = `${l}${u}`) => ({ u, l, r, a: '' })

it.each([
  [{ u: '12', l: 'c', r: 5, a: null, f: '0' }, { u: 12, l: 'C', r: '5', a: '' }],
  [{ u: 3, l: '  bob', r: '李', a: '/a.png', f: 9 }, { u: 3, l: 'B', r: '李', a: '/a.png', f: 9 }],
  [{ u: 3, l: '李' }, { u: 3, l: '#', r: '', a: '' }],
  [{ u: 0 }, null],
  [{ u: '-3' }, null],
  ['12', null],
])('normalizes %o', (given, expected) => expect(normalizeCompact(given)).toEqual(expected))

it('expands the flags', () => {
  // 9 is 1 + 8: blocked, and phone allowed.
  expect(expandRow({ ...row(1, 'A'), f: 9 })).toMatchObject({ is_blocked: 1, blocked_me: 0, is_fans: 0, contact_status: { phone_allowed: 1, wechat_allowed: 0 } })
})

it('computes the same digest as the server', () => {
  expect(fnv1a32('abc')).toBe(440920331)
  // Without uids the hash is still its start value, 0x811C9DC5.
  expect(fuidsDigest([])).toBe('0:0:2166136261')
  // Repeated and invalid uids drop out before sorting, so "1,2,3" is hashed.
  expect(fuidsDigest(['3', 1, 2, 2, -5, 'x'])).toBe('3:6:567137239')
})

it('keeps the rows sorted when changes are merged', () => {
  const rows = sortCompact([row(9, '#'), row(2, 'B'), row(5, 'A'), row(1, 'B')])
  expect(rows.map(({ u }) => u)).toEqual([5, 1, 2, 9])

  const merged = mergeCompact(rows, [row(7, 'A'), row(2, 'A', 'renamed'), row(1, 'B')], [1, 2, 5, 7])
  // Uid 7 is new, 2 changes letter and name, 1 is identical and skipped, and 9 goes because the
  // uid list lacks it.
  expect(merged).toMatchObject({ added: 1, updated: 1, removed: 1 })
  expect(groupExpanded(merged.rows).map(({ letter, list }) => [letter, ...list.map(({ fuid }) => fuid)])).toEqual([['A', 2, 5, 7], ['B', 1]])

  // With null instead of a uid list, nothing is removed.
  expect(mergeCompact(rows, [row(1, 'B')], null)).toEqual({ rows, added: 0, updated: 0, removed: 0 })
})
