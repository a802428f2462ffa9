/*
 * Runs the selector once from start to end: the input goes in through the storage, the first
 * counts and open groups are checked, and the emitted result is compared after some toggling.
 */
import { expect, it, vi } from 'vitest'
import { off, on } from '@/platform/events'
import { storage } from '@/platform/storage'
import { openTestPage } from '@/platform/testing'
import { useSelector } from './useSelector'

/**
 * Covers tags directly in a group, children as a record and children as an array. Id 12 occurs
 * twice, so the result must list it once, with its first name.
 */
const list = [
  { name: '创意', tags: [{ id: 1, name: '设计师' }] },
  { name: '技术', children: { a: { id: 20, name: '软件', tags: [{ id: 12, name: '程序员' }, { id: 13, name: '测试' }] } } },
  { name: '商务', children: [{ id: 12, name: '重复的' }] },
]

it('emits the selected tags with their names, and removes the stored input', async () => {
  storage.set('selector_cache', { type: 'occupation', list, selectedIds: ['12', 99] })
  const chosen = vi.fn()
  on('onTagsSelected', chosen)
  let page!: ReturnType<typeof useSelector>
  await openTestPage({ setup: () => {
    page = useSelector()
    return () => undefined
  } }, { useStorage: '1' })
  expect([page.title.value, page.list.value.map(group => [page.expanded.value.has(group), page.getSelectedCount(group)])]).toEqual(['职业', [[true, 0], [true, 1], [true, 1]]])
  expect(storage.get('selector_cache')).toBeUndefined()

  // The number 13 selects and the string '13' deselects the same tag, and 0 is ignored, so only 1
  // is added.
  for (const id of [1, 13, '13', 0])
    page.toggleTag(id)
  page.saveAndBack()
  // No node has the id 99, so it stays in `ids` but is missing from `items`.
  expect(chosen).toHaveBeenCalledWith({ type: 'occupation', ids: [12, 99, 1], items: [{ id: 1, name: '设计师' }, { id: 12, name: '程序员' }] })
  off('onTagsSelected', chosen)
})
