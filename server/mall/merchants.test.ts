// @vitest-environment node
import { expect, it } from 'vitest'
import type { MerchantConsoleReply } from '../../src/page-mall/console/console.dto'
import type { MerchantListReply } from '../../src/page-mall/stores/stores.dto'
import { merchants } from '../data/merchants'
import { start, callAsVisitor } from '../testing'
import { openingOf } from './merchants'

const names = ({ merchants }: MerchantListReply) => merchants.map(({ name }) => name)

// The opening minute counts as open, the closing minute doesn't. When the end sorts before the
// start, the hours run past midnight: 01:59 is before 02:00 and therefore open. Empty hours mean
// closed.
it.each([
  ['08:00-21:30', '08:00', true],
  ['08:00-21:30', '21:30', false],
  ['13:00-02:00', '01:59', true],
  ['13:00-02:00', '02:00', false],
  ['00:00-24:00', '23:59', true],
  ['', '12:00', false],
])('%s at %s: open %s', (hours, clock, opening) => {
  // Without a zone the date is read as local time, which is also what `openingOf` compares, so the
  // result doesn't depend on the machine's zone.
  expect(openingOf({ hours }, new Date(`2030-01-01T${clock}:00`)).opening).toBe(opening)
})

it('lists all approved shops over four pages', async () => {
  const [app, mei] = start(1)
  const pages = await Promise.all([1, 2, 3, 4, 5].map(page => mei.post<MerchantListReply>('mall/store', { page, doSearch: 'true', latitude: 0, longitude: 0 })))
  expect(pages.map(({ merchants }) => merchants.length)).toEqual([15, 15, 15, 15, 0])
  // 60 different names on four pages of 15 prove that no shop is repeated or skipped between
  // pages.
  expect(new Set(pages.flatMap(names)).size).toBe(60)
  expect(pages.flatMap(names)).not.toContain('小满烘焙')
  expect((await callAsVisitor<MerchantListReply>(app, 'mall/store')).merchId).toBe(0)
})

it('combines category, tag and keyword filters, and sorts shops without a position last', async () => {
  const [app, amy] = start(2)
  const search = (params: object) => amy.post<MerchantListReply>('mall/store', { page: 1, ...params })
  const fruit = names(await search({ tid: 21 }))
  expect(fruit).toHaveLength(4)
  // A parent category takes in its subcategories: 20 has to list all that 21 lists, and more.
  expect(names(await search({ tid: 20 }))).toEqual(expect.arrayContaining([...fruit, '阿娟蔬菜']))
  expect(names(await search({ tid: 11, tag: '支持外卖', keyword: '可颂' }))).toEqual(['转角咖啡'])

  // A shop of unknown distance counts as 40,000 km away.
  expect(names(await search({ tid: 33, order: 'distance' })).at(-1)).toBe('巧手改衣')
  expect(names(await search({ order: 'star' }))[0]).toBe(app.data.rows(merchants, { status: 1 }).sort((one, other) => other.stars - one.stars)[0]!.name)
})

it('shows statistics and pending shops to their owners only', async () => {
  // The app comes first, then one client per number, in the same order.
  const [, amy, owner, applicant, other] = start(2, 3, 5, 1)
  const ask = () => owner.get<MerchantConsoleReply>('mall/console')
  const { merchant: { id }, overview: { views } } = await ask()
  const { merchant } = await amy.get<{ merchant: object }>('mall/merchant', { id })
  expect(merchant).not.toHaveProperty('orders')
  await owner.get('mall/merchant', { id })
  // Two visits lie between the counts, one by another member and one by the owner, yet the views
  // rise by one.
  expect((await ask()).overview.views).toBe(views + 1)

  const waiting = (await applicant.get<MerchantConsoleReply>('mall/console')).merchant
  expect(waiting).toMatchObject({ name: '小满烘焙', status: 0 })
  expect(await other.get('mall/merchant', { id: waiting.id })).toMatchObject({ type: 'error' })
  // Id 0 stands for having no shop.
  expect((await other.get<MerchantConsoleReply>('mall/console')).merchant.id).toBe(0)
})
