/*
 * Holds the filters of the group directory and loads the groups page by page. Choosing a category
 * or region goes through applyFilters, which closes the open panel and starts the list again;
 * fetch then reads all filters as they are at that moment. The position and the categories are
 * loaded when the page opens, and fetch waits for neither.
 */
import { computed, ref, shallowRef } from 'vue'
import { type CategoryTab, categoryTabs } from '@/components/lists/CategoryPanel/categoryTabs'
import { useRegionFilter } from '@/components/lists/RegionColumns/useRegionFilter'
import { usePagedList } from '@/composables/usePagedList'
import { core } from '@/core'
import type { GroupDirectory, GroupListItem } from '@/core/groups/groups.dto'
import { onLoad, usePage } from '@/platform/pages'

/**
 * Its id 0 is also the initial `categoryCur`, so this tab is the chosen one before the categories
 * arrive.
 */
const allCategories: CategoryTab = { id: 0, name: '全部', icon: '', iconIsImage: false, iconClass: 'cuIcon-apps' }

export const sorts = [{ value: 'smart', name: '智能排序' }, { value: 'distance', name: '离我最近' }, { value: 'newest', name: '最新创建' }]
export const sizes = [{ value: '0', name: '人数不限' }, { value: '20-100', name: '20~100人' }, { value: '100-500', name: '100~500人' }, { value: '500', name: '500人+' }]

type Filter = 'sort' | 'people' | 'region'

/** The directory of public groups, with its filters. */
export function useDirectory() {
  const page = usePage()
  const title = ref('公域群组')
  const showBar = ref(false)
  const categoryList = shallowRef([allCategories])
  const categoryCur = ref(0)
  const sort = ref(sorts[0]!)
  const people = ref(sizes[0]!)
  /** the filter whose panel is open */
  const opened = ref<Filter>()
  // Sent with each request, as 0 and 0 until the position is known.
  const place = { lat: 0, lng: 0 }
  // True from the first successful reply on. Until then the title can still be taken from a reply.
  let isAnswered = false

  // applyFilters is a function declaration, so it can be passed before the line that defines it.
  const region = useRegionFilter('全国', applyFilters)

  const list = usePagedList<GroupListItem>({
    async fetch(number) {
      const filter = { category: categoryCur.value, people: people.value.value, regionSelect: region.chosen.value, sort: sort.value.value }
      const reply = await core.ask<GroupDirectory>('group', { page: number, ...filter, ...place }, { stay: isAnswered })
      // `isAnswered` stays false here, so a later reply can still set the title.
      if (!reply)
        return
      const { title: given, groups } = reply
      if (!isAnswered && given) {
        title.value = given
        page.setTitle(given)
      }
      isAnswered = true
      return { rows: groups }
    },
    key: group => group.id,
  })

  onLoad(({ bar }) => {
    showBar.value = Boolean(bar)
    void locate()
    void loadCategories()
  })

  async function locate() {
    const fix = await core.getpos()
    if (!fix)
      return
    Object.assign(place, { lat: fix.lat, lng: fix.lng })
    // Other orders keep their rows when the position arrives; it is sent with their next request.
    if (sort.value.value === 'distance')
      void list.reset()
  }

  async function loadCategories() {
    categoryList.value = categoryTabs(await core.get<unknown>('group/categorydata', { category_type: 'group' }), [allCategories])
  }

  /** Closes the panel and reloads the list with the chosen filters. */
  function applyFilters() {
    opened.value = undefined
    void list.reset()
  }

  function chooseCategory(id: number) {
    // Has to be set before applyFilters, because the reload reads it.
    categoryCur.value = id
    applyFilters()
  }

  const filters = computed(() => [
    { key: 'sort', name: sort.value.name },
    { key: 'people', name: people.value.name },
    { key: 'region', name: region.regionName.value },
  ] as const)

  return { title, showBar, list, categoryList, categoryCur, sort, people, opened, filters, columns: region.columns, applyFilters, chooseCategory }
}
