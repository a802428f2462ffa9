/*
 * Runs two partial replies through `applyPageData`: a balance of 'x' must become 0 and the unit 7
 * the text '7', and a reply without `ad` must keep the earlier one.
 */
import { expect, it } from 'vitest'
import { applyPageData } from './page'

it('shows a page of which the site sends only parts, and keeps the videos that it doesn’t speak of', () => {
  const first = applyPageData({ ad: { daily_count: 3, reward_adpids: ['', 7 as never] }, balance: 'x' as never })
  expect(first).toMatchObject({ user: { nickname: '' }, balance: 0, ad: { daily_count: 3, today_watched: 0, reward_adpids: ['7'] }, auto_place_sign: { available: false } })
  expect(applyPageData({ balance: 5 }, first)).toEqual({ ...first, balance: 5 })
})
