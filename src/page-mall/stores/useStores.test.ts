/*
 * Checks the shop list's searches through the parameters they send. `open` mounts `useStores` on a
 * test page with a mocked `core.ask` and loads the first page; `lastAsked` then gives the
 * parameters of the latest request. `stores` and `ask` are shared and set anew by each `open`.
 */
import { flushPromises } from '@vue/test-utils'
import { expect, it, type MockInstance, vi } from 'vitest'
import { core } from '@/core'
import { openTestPage } from '@/platform/testing'
import { type Stores, useStores } from './useStores'

let stores: Stores
/**
 * `from` keeps the links distinct across pages: `shops(14, 15)` runs from mid=15 to mid=28.
 */
const shops = (count: number, from = 0) => Array.from({ length: count }, (_, index) => ({ url: `member/index?mid=${from + index}` }))
const reply = { title: '周边商家', categorys: [{ id: 5, name: '餐饮', subCates: [{ id: 51, name: '面馆' }] }], merchants: shops(15), page: 1 }
let ask: MockInstance<typeof core.ask>
const lastAsked = () => ask.mock.lastCall![1]

async function open(first: object, tid = 0) {
  ask = vi.spyOn(core, 'ask').mockResolvedValue(first)
  await openTestPage({
    setup() {
      stores = useStores(tid)
      return () => null
    },
  })
  await stores.list.loadMore()
}

it('loads further pages of the last search, whatever is being typed meanwhile', async () => {
  await open(reply, 5)
  expect(lastAsked()).toEqual({ keyword: '', tid: 5, order: '', tag: '', latitude: 0, longitude: 0 })
  stores.postData.keyword = '咖'
  ask.mockResolvedValue({ merchants: shops(14, 15) })
  await stores.list.loadMore()
  expect(lastAsked()).toMatchObject({ keyword: '', tid: 5, page: 2, doSearch: 'true' })
  expect(stores.list.rows.value).toHaveLength(29)

  // The new search replaces the 29 rows with 14 and starts at page 1. Its reply has no title, so
  // the first one must be kept.
  stores.doSearch()
  await flushPromises()
  expect(lastAsked()).toMatchObject({ keyword: '咖', page: 1, doSearch: 'true' })
  expect(stores.list.rows.value).toHaveLength(14)
  expect(stores.data.value!.title).toBe('周边商家')
})

// Index 0 is the entry for everything in both columns, so [1, 0] means all of 餐饮 and sends its own
// id 5, while [1, 1] sends 51.
it.each([
  [[1, 1], 51, '餐饮·面馆'],
  [[1, 0], 5, '全部餐饮'],
  [[0, 0], 0, '全部分类'],
])('chooses the category %i at the picker indexes %j', async (positions, tid, name) => {
  await open(reply)
  stores.doCategory(positions)
  expect([lastAsked()!.tid, stores.category.name]).toEqual([tid, name])
})

it('sends an empty category to servers without categories, and clears a tag that is tapped twice', async () => {
  await open({ ...reply, categorys: undefined })
  // Checked without waiting, so the request has to go out within the tap itself.
  stores.doTag('新店')
  expect(lastAsked()).toMatchObject({ cateId: '', tag: '新店' })
  stores.doTag('新店')
  expect(lastAsked()).toMatchObject({ tag: '' })
})
