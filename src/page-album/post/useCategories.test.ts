/*
 * Runs useCategories against stubbed core calls to check which list is sent to the server and
 * when. A save sends the whole list, so the tests look at the posted categories, and at the refs
 * after a refused or finished deletion. Loading starts as soon as the composable is called, so
 * core.get is stubbed first and flushPromises lets the reply land.
 */
import { flushPromises } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { core } from '@/core'
import { CallFailed } from '@/core/callFailed'
import * as ui from '@/platform/ui'
import { useCategories } from './useCategories'

const kept = [{ id: 1, name: '日常' }, { id: 2, name: '旅行' }]

it('saves no order before the member’s categories have loaded', async () => {
  const post = vi.spyOn(core, 'post').mockResolvedValue({ status: 'success' })
  // Holding the reply back keeps the list unloaded during the first save, which must then return
  // without posting.
  let arrive = (_: unknown) => {}
  vi.spyOn(core, 'get').mockReturnValue(new Promise(resolve => arrive = resolve))
  const { categoryList, saveCategorySort } = useCategories()
  await saveCategorySort()
  expect(post).not.toHaveBeenCalled()

  arrive({ status: 'success', data: kept })
  await flushPromises()
  categoryList.value.reverse()
  await saveCategorySort()
  expect(post).toHaveBeenCalledExactlyOnceWith('album/savecategoriessort', { categories: [...kept].reverse(), savecategoriessort: true })
})

it('deletes a category once the server has agreed', async () => {
  vi.spyOn(core, 'get').mockResolvedValue({ status: 'success', data: kept })
  vi.spyOn(core, 'confirm').mockResolvedValue(true)
  const post = vi.spyOn(core, 'post').mockResolvedValueOnce({ status: 'error' }).mockResolvedValue({ status: 'success' })
  const { categoryList, cid, isEditMode, tap } = useCategories()
  await flushPromises()
  tap(kept[0]!)
  isEditMode.value = true

  // The first round gets the error reply: both categories stay and id 1 remains chosen. The second
  // succeeds, which leaves one category and resets cid to 0.
  for (const left of [2, 1]) {
    tap(kept[0]!)
    await flushPromises()
    expect([categoryList.value.length, cid.value]).toEqual([left, left === 2 ? 1 : 0])
  }
  expect(post.mock.calls[0]?.[1]).toMatchObject({ categories: [kept[1]] })
})

it('keeps a new category that couldn’t be loaded when another one is deleted', async () => {
  const added = { id: 3, name: '美食' }
  const get = vi.spyOn(core, 'get').mockResolvedValue({ data: kept })
  vi.spyOn(core, 'confirm').mockResolvedValue(true)
  vi.spyOn(ui, 'showModal').mockResolvedValue({ confirmed: true, text: added.name })
  const post = vi.spyOn(core, 'post').mockResolvedValue({ status: 'success' })
  const { categoryList, isEditMode, doAddCategory, tap } = useCategories()
  await flushPromises()
  // The addition itself succeeds; only the reload after it fails, so the local list still lacks id
  // 3.
  get.mockRejectedValueOnce(new CallFailed('network'))
  await expect(doAddCategory()).rejects.toThrow(CallFailed)

  // The deletion has to reload before it posts. Otherwise it would send id 2 alone, and id 3 would
  // be lost.
  get.mockResolvedValue({ data: [...kept, added] })
  isEditMode.value = true
  tap(kept[0]!)
  await flushPromises()
  expect(post.mock.lastCall?.[1]).toMatchObject({ categories: [kept[1], added] })
  expect(categoryList.value).toEqual([kept[1], added])
})
