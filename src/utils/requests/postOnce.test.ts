/*
 * Runs `postOnce` against a small server in memory that stores a second record for every
 * repetition. `line` selects what goes wrong in a step, and `stored` shows in the end whether a
 * post was doubled or lost. The first table has a list that can settle a lost reply; the second
 * has none, so the member must be asked.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { core } from '@/core'
import { postOnce } from './postOnce'

/** A server that ignores request ids. */
let stored: { id: number, text: unknown }[]
/**
 * 'lost' stores the record but gives no reply, 'broken' does neither, and with 'no list' only the
 * lookup fails.
 */
let line: 'good' | 'lost' | 'broken' | 'no list'

async function list() {
  if (line === 'no list')
    throw new Error('offline')
  return [...stored]
}

beforeEach(() => {
  stored = []
  vi.spyOn(core, 'post').mockImplementation(async (_, data) => {
    if (line !== 'broken')
      stored.push({ id: stored.length + 1, text: data?.text })
    if (line === 'broken' || line === 'lost')
      throw new Error('offline')
    return { type: 'success' }
  })
})

// In the fifth case the second request starts with newest id 1, so record 1 can't be taken for it
// and it is posted again. In the last, record 1 is credited to b, whose request was the latest,
// and a is posted after it.
it.each<[string, [string, typeof line][], string]>([
  ['finds what was stored without a reply', [['a', 'lost'], ['a', 'good']], 'a'],
  ['posts again what has not arrived', [['a', 'broken'], ['a', 'good']], 'a'],
  ['posts nothing while the list can’t be loaded', [['a', 'lost'], ['a', 'no list'], ['a', 'good']], 'a'],
  ['posts the same text twice on purpose', [['a', 'lost'], ['a', 'good'], ['a', 'good']], 'aa'],
  ['doesn’t take the first for the second', [['a', 'good'], ['a', 'broken'], ['a', 'good']], 'aa'],
  ['remembers a lost reply over another post', [['a', 'lost'], ['b', 'good'], ['a', 'good']], 'ab'],
  ['doesn’t take another post for one that has not arrived', [['a', 'broken'], ['b', 'lost'], ['a', 'good']], 'ba'],
])('%s', async (place, steps, expected) => {
  for (const [text, state] of steps) {
    line = state
    // The title as `place` keeps the cases apart, because `postOnce` remembers its attempts for as
    // long as the module lives.
    const reply = await postOnce('album/post', { text }, { list, shown: [], place, answer: () => ({ type: 'success' }) }).catch(() => undefined)
    expect(reply?.type).toBe(state === 'good' ? 'success' : undefined)
  }
  expect(stored.map(({ text }) => text).join('')).toBe(expected)
})

it.each<[string, () => Promise<undefined>, boolean, number]>([
  ['can’t be loaded, but asks before it repeats a lost post', () => Promise.reject(new Error('offline')), true, 1],
  ['is refused, but asks before it repeats a lost post', async () => undefined, true, 1],
  ['can’t be loaded, and again without a question if the phone had no network', () => Promise.reject(new Error('offline')), false, 0],
])('posts although the list %s', async (place, list, isOnline, questions) => {
  core.networkState = isOnline
  line = 'lost'
  const confirm = vi.spyOn(core, 'confirm').mockReset().mockResolvedValue(false)
  const send = () => postOnce('album/post', {}, { list, place, answer: () => ({ type: 'success' }) })
  await expect(send()).rejects.toThrow()
  core.networkState = true
  line = 'good'
  await send().catch(() => {})
  expect(confirm).toHaveBeenCalledTimes(questions)
  // The first attempt is stored in each case. A declined question leaves it at one record; without
  // a question the second attempt adds another.
  expect(stored).toHaveLength(2 - questions)
  confirm.mockResolvedValue(true)
  expect(await send()).toEqual({ type: 'success' })
})
