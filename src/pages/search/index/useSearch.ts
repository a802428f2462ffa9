/*
 * Holds the state of the search page and decides which reply it shows. Opening the page takes the
 * keyword and the kind from the query, searches at once if there is a keyword, and loads the
 * labels and filter fields. A search sends the keyword with the values of the open filter form,
 * and its reply goes to the tabs and the lists unless a newer search has begun. A change in the
 * filter form starts a search as well.
 */
import { computed, ref, shallowRef, watch } from 'vue'
import { useLatestRequest } from '@/composables/useLatestRequest'
import { usePageData } from '@/composables/usePageData'
import { core } from '@/core'
import { onLoad, usePage } from '@/platform/pages'
import type { SearchKind, SearchPageData, SearchReply } from './search.dto'
import { requestHits, useHits, type SearchQuery } from './useHits'
import { useScreening } from './useScreening'

export function useSearch() {
  const keyword = ref('')
  /** the only kind to search; empty for all */
  const searchtype = ref<SearchKind | ''>('')
  const { data, failed: isUnknown, load } = usePageData<SearchPageData>(() => core.get('search', { searchtype: searchtype.value }))

  const answer = shallowRef<SearchReply>()
  const busy = ref(false)
  const failed = ref(false)
  const searches = useLatestRequest()

  // The server's total comes before the number of hits in the reply: with a total of 40 and 10
  // hits, the tab shows 40.
  const countOf = (kind: SearchKind) => answer.value?.totals?.[kind] ?? answer.value?.result[kind]?.length ?? 0
  const tabs = computed(() => (Object.entries(data.value?.searchtypes ?? {}) as [SearchKind, string][]).map(([key, name]) => ({ key, name, count: countOf(key) })))

  const chosenTab = ref<SearchKind>()
  /**
   * The tab shown for a search of all kinds: the one that the server suggests or else the first, or the one that the member
   * has selected, also for later searches.
   */
  const tab = computed<SearchKind>({
    get: () => chosenTab.value ?? (answer.value?.searchtype || tabs.value[0]?.key || 'member'),
    set: kind => chosenTab.value = kind,
  })
  const { lists, showHits } = useHits()
  const { scrollTo } = usePage()
  watch([answer, tab], () => scrollTo(0))
  const { formFields, screening, onFormChange, screens } = useScreening(() => data.value?.formFields, search)

  async function search() {
    const query: SearchQuery = { keyword: keyword.value.trim(), searchtype: searchtype.value, ...screens() }
    // An empty keyword is accepted only while the filter form is open, since `screens` is absent
    // otherwise.
    if (!query.keyword && !query.screens)
      return core.toast('请输入关键字进行搜索')
    // If the page data couldn't be loaded, a search tries that again without waiting for it.
    if (isUnknown.value)
      void load()
    const isLatest = searches.begin()
    busy.value = true
    failed.value = false
    try {
      const reply = await requestHits(query)
      // A newer search has begun, so this reply is dropped, even if it is an error message.
      if (!isLatest())
        return
      if (core.isServerReply(reply))
        core.report(reply)
      else
        show(query, reply as SearchReply)
    }
    catch (error) {
      failed.value = isLatest()
      throw error
    }
    finally {
      // After a newer search has begun, `busy` belongs to that one and must stay set.
      if (isLatest())
        busy.value = false
    }
  }

  function show(query: SearchQuery, reply: SearchReply) {
    answer.value = reply
    showHits(query, reply)
  }

  function toggleForm() {
    screening.value = !screening.value
    // The form filters members only, so opening it fixes the kind. Closing it leaves the kind at
    // `member`.
    if (screening.value)
      searchtype.value = 'member'
  }

  onLoad(async (query) => {
    keyword.value = query.keyword ?? ''
    searchtype.value = (query.type ?? '') as SearchKind | ''
    if (query.keyword)
      void search()
    const reply = await load()
    // `screening` is checked after the wait, because toggling a form that the member has opened
    // meanwhile would close it.
    if (reply?.screenOut && searchtype.value === 'member' && !query.keyword && !screening.value)
      toggleForm()
  })

  // A fixed kind takes precedence over the tab.
  const shown = computed(() => searchtype.value || tab.value)
  const label = computed(() => data.value?.searchtypes[shown.value] ?? '')
  const empty = computed(() => answer.value?.keyword ? `找不到与“${answer.value.keyword}”相关的${label.value}` : `找不到符合条件的${label.value}`)
  const ending = computed(() => `找到 ${countOf(shown.value)} ${label.value}`)

  return { data, isUnknown, load, keyword, searchtype, answer, tab, tabs, shown, label, empty, ending, busy, failed, lists, search, formFields, screening, toggleForm, onFormChange }
}
