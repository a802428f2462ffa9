/*
 * Joins the parts of the crowd page. Saving the settings refreshes the list, their pending state
 * holds back the ad popup, and a follow made in the popup updates the matching row of the list. On
 * load, the categories and the forced settings check start side by side.
 */
import { computed, ref } from 'vue'
import { core } from '@/core'
import { onLoad, usePage } from '@/platform/pages'
import { getPrefDesc, isRankUserProfileComplete, PROFILE_TAG_CATEGORIES, type RankUser } from './people'
import { useAdPopup } from './useAdPopup'
import { useCrowd } from './useCrowd'
import { useCrowdCategories } from './useCrowdCategories'
import { useCrowdSettings } from './useCrowdSettings'

export function useCrowdSquare() {
  const page = usePage()
  const crowdTitle = ref('优质人脉')
  const keyword = ref('')
  // Gives 2 with the present table. If no name matched, -1 would leave `preference` undefined and
  // the rows with the general description.
  const selectedPref = ref(PROFILE_TAG_CATEGORIES.findIndex(({ name }) => name.includes('兴趣')))

  const { categoryList, names, load: loadCategories } = useCrowdCategories()
  const crowd = useCrowd({ accepts: isRankUserProfileComplete, onTitle: showTitle })
  const settings = useCrowdSettings(() => void crowd.refresh())
  const advert = useAdPopup(() => settings.isPending.value, crowd.afterFollowChange)

  function showTitle(title: string) {
    crowdTitle.value = title
    page.setTitle(title)
  }

  onLoad(() => {
    void loadCategories()
    void settings.checkForceCrowdSetting()
  })

  const preference = computed(() => PROFILE_TAG_CATEGORIES[selectedPref.value])
  const describe = (user: RankUser) => getPrefDesc(user, preference.value, names.value)

  function doSearch() {
    const text = keyword.value.trim()
    core.navito('search/index', text ? { keyword: text } : {})
  }

  return { crowdTitle, keyword, selectedPref, preference, categoryList, crowd, settings, advert, describe, doSearch }
}
