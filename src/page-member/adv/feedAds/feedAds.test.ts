/*
 * Exercises the helpers for adverts in the feed: trimming the list, reading error events,
 * recognising repeated failures and sorting advert units. Each helper is called directly with
 * plain data, so neither components nor a server are involved.
 */
import { expect, it } from 'vitest'
import { createWaterfallDiagnosticRegistry, waterfallDiagnosticFingerprint } from './diagnostics'
import { classifyWechatAdErrorCode, normalizeWechatAdError } from './errors'
import { retainDailySurpriseMessages } from './retention'
import { normalizeMiniProgramAdUnits } from './units'

/**
 * With `advertEvery` 2, the even ids are adverts; with 0, there are none.
 */
const feed = (count: number, advertEvery = 0) => Array.from({ length: count }, (_, id) => ({ id, type: advertEvery && id % advertEvery === 0 ? 'waterfall' : 'chat' }))

// With both limits, adverts 0 and 2 go first, which leaves eight items, so the total of 7 also
// removes item 1. A limit that is no number counts as 0 and empties the feed.
it.each([
  ['50 items', feed(50), {}, []],
  ['53 items', feed(53), {}, [0, 1, 2]],
  ['five adverts where three may stay', feed(10, 2), { waterfallLimit: 3 }, [0, 2]],
  ['both limits', feed(10, 2), { waterfallLimit: 3, totalLimit: 7 }, [0, 2, 1]],
  ['a limit that is no number', feed(3), { totalLimit: 'all' }, [0, 1, 2]],
  ['ids of two types, and none', [{ id: 5, type: '' }, { id: '5', type: '' }, { id: 5, type: '' }, { type: '' }], { totalLimit: 0 }, [5, '5']],
])('keeps the newest of %s', (_, items, limits, removed) => {
  const before = [...items]
  const { items: kept, removedIds } = retainDailySurpriseMessages<{ id?: number | string, type: string }>(items, limits)
  expect(removedIds).toEqual(removed)
  // An item without an id can be removed but never appears in `removedIds`, so it needs its own
  // condition.
  expect(kept).toEqual(items.filter(({ id }) => id !== undefined && !removed.includes(id as never)))
  expect(items).toEqual(before)
})

// In the second case `errCode: null` hides the 1001 beside it. The code then comes from `err`, cut
// from 1003.7 to 1003, and the message from the event itself.
it.each([
  [{ detail: { errCode: '1004', errMsg: ' no fill ' } }, { errCode: 1004, errMsg: 'no fill', category: 'no_fill', source: 'detail' }],
  [{ detail: { errCode: null, code: 1001 }, err: { errorCode: 1003.7 }, message: 'late' }, { errCode: 1003, errMsg: 'late', category: 'transient', source: 'err' }],
  [{ mp: { detail: { message: 'x' } } }, { errCode: null, errMsg: 'x', category: 'unknown', source: 'mp.detail' }],
  ['broken', { errCode: null, errMsg: '', category: 'unknown', source: 'none', raw: { eventKeys: [], detailKeys: [] } }],
])('reads the error of an advert from %j', (event, error) => expect(normalizeWechatAdError(event)).toMatchObject(error))

it('recognises a repeated failure of a unit, also after its item was removed', () => {
  const registry = createWaterfallDiagnosticRegistry()
  const error = { category: classifyWechatAdErrorCode(1009), errCode: 1009 }
  expect(registry.record(1, ' a ', error)).toEqual({ fingerprint: '["a","unknown","1009"]', first: true })
  // Releasing forgets only the item. The unit's fingerprint stays, and " a " equals "a" because
  // units are trimmed.
  registry.release([1])
  expect(registry.record(2, 'a', error).first).toBe(false)
  expect(registry.snapshot()).toEqual({ fingerprints: [waterfallDiagnosticFingerprint('a', error)], itemIds: ['2'] })
  registry.reset()
  expect(registry.record(3, 'a', error).first).toBe(true)
})

it('separates valid advert units of the mini program from invalid ones', () => {
  // 128 characters after the prefix are the most that the pattern accepts; one more makes the unit
  // invalid.
  const longest = `adunit-${'x'.repeat(128)}`
  expect(normalizeMiniProgramAdUnits('adunit-a1，adunit-a1; bad id\nadunit-b2')).toEqual({ values: ['adunit-a1', 'adunit-b2'], invalid: ['bad id'] })
  // Null and the nested list are dropped silently, while the number 7 becomes a text and is listed
  // as invalid.
  expect(normalizeMiniProgramAdUnits([longest, `${longest}x`, null, ['adunit-c'], 7])).toEqual({ values: [longest], invalid: [`${longest}x`, '7'] })
  expect(normalizeMiniProgramAdUnits(null)).toEqual({ values: [], invalid: [] })
})
