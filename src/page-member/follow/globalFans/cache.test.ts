/*
 * Checks that the cache functions accept a list only when its rows, ranks and etags agree, and
 * that a stored list stays bound to its member. The helpers build a consistent reply, and each
 * case breaks one part of it or supplies a delta against a held list of fans 1 and 2. The storage
 * test uses a Map, so that leftover entries can be counted.
 */
import { expect, it } from 'vitest'
import { type GlobalFansEnvelope, normalizeGlobalFansSnapshot, readGlobalFansCache, reconcileGlobalFansDelta, writeGlobalFansCache } from './cache'
import type { GlobalFansRow } from './globalFans.dto'

const row = (uid: number, changes: object = {}) => ({ uid, userid: '', nickname: `n${uid}`, avatar: '', fans_count: 0, is_friend: false, is_following: false, remark: '', label_id: 0, label_name: '', regtime: '', last_online_at: 0, row_etag: `e${uid}`, ...changes }) as GlobalFansRow

const sync = (mode: string, uids: number[], changes: object = {}) => ({
  mode,
  protocol_version: 1,
  reset_required: false,
  token: 't',
  revision: 'r',
  rank_uids: uids,
  row_etags: Object.fromEntries(uids.map(uid => [uid, `e${uid}`])),
  member_cursor: { createtime: 0, uid: 0 },
  login_cursor_id: 0,
  ...changes,
})

/**
 * The count of 7 differs from the number of rows on purpose: it covers all fans, and must not be
 * compared with the list.
 */
const snapshot = (uids: number[], rows = uids.map(uid => row(uid)), changes = {}) => ({ list: rows, count: 7, sync: sync('snapshot', uids, changes) })

/**
 * Builds a valid envelope through the real normalizer. The fixed time of 99 makes two calls with
 * the same uids equal.
 */
function held(...uids: number[]): GlobalFansEnvelope {
  const outcome = normalizeGlobalFansSnapshot(snapshot(uids), 1, 5, 99)
  if (outcome.snapshotRequired)
    throw new Error('The sample is wrong')
  return outcome.envelope
}

/**
 * Must stay longer than GLOBAL_FANS_MAX_ROWS, or the "too many" case would be accepted.
 */
const many = Array.from({ length: 51 }, (_, index) => index + 1)

it.each([
  ['no rows although there are seven fans', snapshot([]), true],
  ['rows in another order', snapshot([2, 1], [row(1), row(2)]), true],
  ['a flag as a number', snapshot([1], [row(1, { is_following: 1 })]), false],
  ['a uid as text', snapshot([1], [row(1, { uid: '1' })]), false],
  ['too many', snapshot(many), false],
  ['a duplicate row', snapshot([1, 1], [row(1), row(1)]), false],
  ['an etag without a row', snapshot([1], [row(1)], { row_etags: { 1: 'e1', 2: 'e2' } }), false],
  ['an outdated etag', snapshot([1], [row(1, { row_etag: 'old' })]), false],
  ['a request to reset', snapshot([1], [row(1)], { reset_required: true }), false],
  ['the reply to another request', { ...snapshot([1]), sync: sync('delta', [1]) }, false],
])('validates a snapshot with %s', (_, reply, accepted) => {
  expect(normalizeGlobalFansSnapshot(reply, 1, 5).snapshotRequired).toBe(!accepted)
})

// The valid case starts from 1 and 2, drops 1, replaces 2 and adds 3, and the rank then puts 3
// first. In the last case, row 2 remains although the rank names only 1, so the delta is refused.
it.each([
  ['adds, changes and removes', [3, 2], [row(3), row(2)], [1], [3, 2]],
  ['removes an unknown row', [1, 2], [], [9], undefined],
  ['removes and changes the same row', [2], [row(1)], [1], undefined],
  ['leaves an unranked row', [1], [], [], undefined],
])('applies only a valid delta: one that %s', (_, rank, upserts, removed_uids, expected) => {
  const before = held(1, 2)
  const outcome = reconcileGlobalFansDelta(before, { upserts, removed_uids, count: 8, sync: sync('delta', rank) }, 1, 5)
  expect(outcome.snapshotRequired ? undefined : outcome.envelope.rows.map(({ uid }) => uid)).toEqual(expected)
  // The envelope passed in has to stay intact even if a delta is refused halfway.
  expect(before).toEqual(held(1, 2))
})

it('stores each member’s list separately, and removes an invalid one', () => {
  const kept = new Map<string, unknown>()
  const storage = { get: (key: string) => kept.get(key), set: (key: string, value: unknown) => void kept.set(key, value), remove: (key: string) => void kept.delete(key) }
  expect(writeGlobalFansCache(storage, held(1))).toBe(true)
  // Reading for member 6 finds nothing and leaves the entry of member 5 alone, hence the size of
  // 1.
  expect([readGlobalFansCache(storage, 1, 5)?.rows.length, readGlobalFansCache(storage, 1, 6), kept.size]).toEqual([1, undefined, 1])
  kept.set('velmora_global_fans_v1_1_5', { ...held(1), cache_version: 2 })
  expect([readGlobalFansCache(storage, 1, 5), kept.size]).toEqual([undefined, 0])
  // A storage that throws must lead to false, not to an exception.
  expect(writeGlobalFansCache({ set: () => { throw new Error('full') } }, held(1))).toBe(false)
})
