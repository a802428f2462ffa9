/*
 * Checks the pure list functions by applying each to a small hand-made list and comparing the
 * result with literal values. The tables give the list before, the input and the expected outcome,
 * which `shown` reduces to a short tuple. The last group sends a list through `toKeep` and
 * `restored`, as storing and reopening would.
 */
import { describe, expect, it } from 'vitest'
import type { ShortVideo } from '../player.dto'
import { changed, emptyList, restored, toKeep, withBatch, without, withRankPage, withRequested, type Placing, type PlayList } from './playList'

const video = (id: number, more: Partial<ShortVideo> = {}) => ({ id, mStatus: 1, ...more }) as ShortVideo
/**
 * The position defaults to the first video, not to the -1 of `emptyList`; `more` is spread last,
 * so it can override both.
 */
const playing = (ids: number[], item = 0, more: Partial<PlayList> = {}): PlayList => ({ ...emptyList, list: ids.map(id => video(id)), item, ...more })
const shown = ({ list, item, last, rankPage }: PlayList) => [list.map(({ id }) => id), item, last, rankPage]

describe('adding a batch of videos', () => {
  // When [4, 1, 3] goes on top of [1, 2], the known 1 is updated where it is and only 4 and 3 are
  // added, giving [4, 3, 1, 2]. An empty batch leaves the list alone, even with 'replace'.
  it.each<[string, PlayList, number[], Placing, ReturnType<typeof shown>]>([
    ['appends it and keeps the current video', playing([1, 2], 1), [2, 3], 'push', [[1, 2, 3], 1, false, 0]],
    ['puts it on top and shows its first video', playing([1, 2]), [4, 1, 3], 'append', [[4, 3, 1, 2], 0, false, 0]],
    ['replaces the list for another channel', playing([1, 2, 3], 2), [3, 1], 'replace', [[3, 1], 0, false, 0]],
    ['marks the end when it is empty', playing([1, 2], 1), [], 'replace', [[1, 2], 1, true, 0]],
  ])('%s', (_, before, ids, placing, after) => {
    expect(shown(withBatch(before, ids.map(id => video(id)), placing))).toEqual(after)
  })

  it('updates videos that are known, but keeps their fit', () => {
    const before = withRequested(emptyList, video(1, { fit: 'cover', loves: 1 }))
    expect(withBatch(before, [video(1, { loves: 5 })], 'push').list).toEqual([video(1, { fit: 'cover', loves: 5 })])
  })
})

// The boolean is `fromStart`. An empty page raises `rankPage` too, and an empty replacement also
// sets the position to -1.
it.each<[string, PlayList, number[], Placing, boolean, ReturnType<typeof shown>]>([
  ['starts over from the first video', playing([1, 2], 1), [2, 3], 'push', true, [[1, 2, 3], 0, false, 1]],
  ['continues', playing([1, 2], 1, { rankPage: 1 }), [3], 'push', false, [[1, 2, 3], 1, false, 2]],
  ['is never put on top', playing([1], 0, { rankPage: 1 }), [2], 'append', true, [[1, 2], 0, false, 2]],
  ['ends the list when it is empty', playing([1, 2], 1, { rankPage: 1 }), [], 'push', false, [[1, 2], 1, true, 2]],
  ['leaves an empty channel empty', playing([1, 2], 1), [], 'replace', true, [[], -1, true, 1]],
])('a page of the ranking %s', (_, before, ids, placing, fromStart, after) => {
  expect(shown(withRankPage(before, ids.map(id => video(id)), placing, fromStart))).toEqual(after)
})

it.each([
  ['known', 1, [[1, 2, 3], 0, false, 0]],
  ['new', 9, [[1, 2, 3, 9], 3, false, 0]],
])('makes a requested video current that is %s', (_, id, after) => {
  expect(shown(withRequested(playing([1, 2, 3], 2), video(id)))).toEqual(after)
})

// With 2 current at index 1, removing 1 moves the index to 0 so that 2 stays current; removing 2
// keeps the index, which then points to 3.
it.each([
  ['above the current one', 1, [[2, 3], 0, false, 0]],
  ['that is the current one', 2, [[1, 3], 1, false, 0]],
  ['below', 3, [[1, 2], 1, false, 0]],
  ['that is not in the list', 7, [[1, 2, 3], 1, false, 0]],
])('removes a video %s', (_, id, after) => {
  expect(shown(without(playing([1, 2, 3], 1), id))).toEqual(after)
})

describe('the stored list', () => {
  it('restores the current video, and changes that were made to another one', () => {
    const kept = toKeep(changed(playing([1, 2, 3], 2), 2, { loved: true }))
    // `toKeep` returns no `microVideo`, and `restored` gives nothing without it, so the flag is
    // added here.
    const back = restored({ ...kept, microVideo: true })!
    expect(shown(back)).toEqual([[1, 2, 3], 2, false, 0])
    expect(back.list[1]?.loved).toBe(true)
  })

  it('leaves out the current video when it became private', () => {
    expect(toKeep(changed(playing([1, 2, 3], 1), 2, { mStatus: 0 }))).toMatchObject({ videoIds: [1, 3], playItem: 0 })
  })

  it.each([
    ['an empty storage', undefined],
    ['a single video', { microVideo: false, list: [video(1)], playItem: 0 }],
    ['an empty list', { microVideo: true, list: [], playItem: 0 }],
  ])('restores nothing from %s', (_, stored) => {
    expect(restored(stored)).toBeUndefined()
  })
})
