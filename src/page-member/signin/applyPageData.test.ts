/*
 * Merges two partial replies in turn: the first brings only `ad`, the second only a balance of 5,
 * which must change while the rest, `ad` included, equals the first result.
 */
import { expect, it } from 'vitest'
import { shapeOf } from '@/core/shapes'
import { applyPageData } from './applyPageData'
import type { SigninPageData } from './signin.dto'

it('fills in missing parts of a reply, and keeps the former data on videos', () => {
  const first = applyPageData(shapeOf<Partial<SigninPageData>>().take({ ad: { daily_count: 3, reward_adpids: ['', 7] } }))
  expect(first).toMatchObject({ user: { nickname: '' }, balance: 0, ad: { daily_count: 3, today_watched: 0, reward_adpids: ['7'] }, auto_place_sign: { available: false } })
  expect(applyPageData({ balance: 5 }, first)).toEqual({ ...first, balance: 5 })
})
