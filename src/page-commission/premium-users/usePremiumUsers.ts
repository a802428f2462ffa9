/*
 * Combines a crowd list with filters for category, keyword, region and gender. The first three go
 * into the requests through `filter`, so `search` resets the list to apply them, whereas gender
 * narrows the loaded rows in a computed. The page's query gives the first category, title and
 * preference; the category and title are then checked against the loaded categories. `opened`
 * names the open filter menu and decides what `choose` changes.
 */
import { computed, ref } from 'vue'
import { useRegionFilter } from '@/components/lists/RegionColumns/useRegionFilter'
import { decoded } from '@/platform/decoded'
import { onLoad, usePage } from '@/platform/pages'
import { toInteger } from '@/shared/values'
import { getPrefDesc, PROFILE_TAG_CATEGORIES, type RankUser } from '../crowd/people'
import { useCrowd } from '../crowd/useCrowd'
import { useCrowdCategories } from '../crowd/useCrowdCategories'

const TITLE = '优质用户'

export const genderOptions = [{ value: 'all', name: '全部' }, { value: '0', name: '保密' }, { value: '1', name: '男' }, { value: '2', name: '女' }]
/**
 * Each value is the category's index as text, which `describe` parses back: "2" selects
 * `PROFILE_TAG_CATEGORIES[2]`. Both places must therefore use the same order.
 */
export const prefOptions = [{ value: 'all', name: '全部' }, ...PROFILE_TAG_CATEGORIES.map(({ name }, index) => ({ value: String(index), name }))]

/** The members of one category of the premium network. */
export function usePremiumUsers() {
  const page = usePage()
  const circleTitle = ref(TITLE)
  /** 0 for all members */
  const cid = ref(0)
  const keyword = ref('')
  /** `keyword` at the last search, which also filters the following pages */
  let searched = ''
  const opened = ref<'pref' | 'gender' | 'region'>()
  const pref = ref({ value: 'all', name: '偏好展示' })
  const gender = ref({ value: 'all', name: '性别' })

  const { regionName, region, columns } = useRegionFilter('地区', () => {
    opened.value = undefined
    search()
  })
  const { categoryList, names, load: loadCategories } = useCrowdCategories()
  const crowd = useCrowd({ filter: () => ({ cid: cid.value, keyword: searched, ...region.value }) })

  /** The gender filters the loaded rows only; the server doesn't support it. */
  const list = {
    ...crowd.list,
    rows: computed(() => crowd.list.rows.value.filter(user => gender.value.value === 'all' || user.gender === gender.value.value)),
  }

  function search() {
    searched = keyword.value.trim()
    void crowd.reset()
  }

  function showTitle(title: string) {
    circleTitle.value = title
    page.setTitle(title)
  }

  // The title from the query bridges the wait for the categories and is replaced after it. A
  // negative `cid` becomes 0, which stands for all members.
  onLoad(async ({ cid: category, cname, prefVal, prefName }) => {
    cid.value = Math.max(0, toInteger(category))
    showTitle(decoded(cname ?? '') || TITLE)
    pref.value = { value: prefVal || pref.value.value, name: decoded(prefName ?? '') || pref.value.name }
    await loadCategories()
    const known = categoryList.value.find(({ id }) => id === cid.value)
    showTitle(known?.name ?? (category === '0' ? '全部' : TITLE))
    // If `cid` is 7 and no category has that id, the page falls back to 0 and searches again. With
    // 0 the filter wouldn't change, so no second search is needed.
    if (!known && cid.value) {
      cid.value = 0
      search()
    }
  })

  // For "all" the parsed index is NaN, so `getPrefDesc` receives undefined as the category.
  const describe = (user: RankUser) => getPrefDesc(user, PROFILE_TAG_CATEGORIES[Number.parseInt(pref.value.value, 10)], names.value)

  // `opened` has to be read before it is cleared. Anything other than "pref" sets the gender.
  function choose(option: { value: string, name: string }) {
    if (opened.value === 'pref')
      pref.value = option
    else
      gender.value = option
    opened.value = undefined
  }

  const filters = computed(() => [
    { key: 'pref', name: pref.value.name },
    { key: 'gender', name: gender.value.name },
    { key: 'region', name: regionName.value },
  ] as const)

  return { circleTitle, keyword, opened, pref, gender, filters, columns, crowd, list, describe, search, choose }
}
