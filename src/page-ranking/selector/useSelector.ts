/*
 * Reads a tree of tags and the selected ids when the page loads, lets the page toggle them, and
 * emits the result before going back. `tempIds` is the one record of the selection: the counts,
 * the active marks and the emitted items are all derived from it.
 */
import { computed, ref, shallowRef } from 'vue'
import { toggled } from '@/components/forms/CategoryCard/categories'
import { core } from '@/core'
import { decoded } from '@/platform/decoded'
import { emit } from '@/platform/events'
import { onLoad } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { parseRecord } from '@/shared/values'
import { calcSelectedCount, findSelectedItems } from './tree'
import type { SelectorGroup, SelectorInput } from './types'

declare module '@/platform/events' {
  interface AppEvents {
    /** The selected tags: `ids` in the order of selection, `items` in the order of the tree. */
    onTagsSelected: { type: string, ids: number[], items: { id: number | string, name: string }[] }
  }
}

const STORAGE_KEY = 'selector_cache'
const titles: Record<string, string> = { occupation: '职业', industry: '行业', age: '年龄段' }

function inputOf(data: string): SelectorInput | undefined {
  try {
    return parseRecord(JSON.parse(decoded(data)))
  }
  catch (error) {
    console.error('解析页面参数失败', error)
  }
}

/** Selects tags from a tree that the opening page passes in the query or in the storage. */
export function useSelector() {
  const type = ref('')
  const list = shallowRef<SelectorGroup[]>([])
  const tempIds = ref<number[]>([])
  const expanded = ref(new Set<SelectorGroup>())
  const title = computed(() => titles[type.value] ?? '标签')

  onLoad(({ data, useStorage, type: kind }) => {
    const isStored = useStorage === '1'
    // Usable `data` in the query wins. If it can't be parsed, the storage is read only when
    // `useStorage` is 1; if there is no `data` at all, the storage is read in any case.
    const input = (data ? inputOf(data) : undefined) ?? (isStored || !data ? parseRecord(storage.get(STORAGE_KEY)) as SelectorInput | undefined : undefined)
    if (!input)
      return
    type.value = input.type || kind || ''
    // Ids may arrive as strings, and `includes` compares strictly, so ['12', 99] becomes [12, 99].
    tempIds.value = Array.isArray(input.selectedIds) ? input.selectedIds.map(Number) : []
    list.value = input.list ?? []
    // Must come after `tempIds` is set, which `getSelectedCount` reads. The first group is open in
    // any case, the others only if they have a selection.
    expanded.value = new Set(list.value.filter((group, index) => index === 0 || getSelectedCount(group) > 0))
    if (isStored)
      storage.remove(STORAGE_KEY)
  })

  const getSelectedCount = (group: SelectorGroup) => calcSelectedCount(group, tempIds.value)
  const checkActive = (id: unknown) => tempIds.value.includes(Number(id))

  function toggleExpand(group: SelectorGroup) {
    // `delete` returns false if the group wasn't expanded, and only then is it added.
    if (!expanded.value.delete(group))
      expanded.value.add(group)
  }

  function toggleTag(id: unknown) {
    // Nodes may lack an id, so 0, undefined and anything that isn't a number are ignored.
    if (Number(id))
      tempIds.value = toggled(tempIds.value, Number(id))
  }

  function saveAndBack() {
    emit('onTagsSelected', { type: type.value, ids: [...tempIds.value], items: findSelectedItems(list.value, tempIds.value) })
    void core.back()
  }

  return { list, tempIds, expanded, title, getSelectedCount, checkActive, toggleExpand, toggleTag, saveAndBack }
}
