/*
 * Loads the category tabs and the occupation names from one reply; both refs start empty and are
 * replaced whole by `load`, which the caller has to run.
 */
import { shallowRef } from 'vue'
import type { Category } from '@/components/forms/CategoryCard/categoryCard.dto'
import { type CategoryTab, categoryTabs } from '@/components/lists/CategoryPanel/categoryTabs'
import { core } from '@/core'
import { isRecord } from '@/shared/values'
import { buildCategoryNameMap, type CategoryNames } from './people'

/** The categories of the premium network, and the names of occupations by id. */
export function useCrowdCategories() {
  const categoryList = shallowRef<CategoryTab[]>([])
  const names = shallowRef<CategoryNames>(new Map())

  async function load() {
    const reply = await core.get<unknown>('group/categorydata')
    categoryList.value = categoryTabs(reply)
    // The first `occupationTags` that is an array wins, looked up in the reply, then `data`, then
    // `message`. Without one the map is empty.
    const places = isRecord(reply) ? [reply, reply.data, reply.message] : []
    names.value = buildCategoryNameMap(places.filter(isRecord).map(({ occupationTags }) => occupationTags).find(Array.isArray) as Category[] | undefined)
  }

  return { categoryList, names, load }
}
