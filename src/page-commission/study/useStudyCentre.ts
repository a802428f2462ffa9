/*
 * Shows the categories of the learning centre as tabs, with subcategories and a paged list of
 * contents. Loading the categories selects the first tab; `select` then fetches its subcategories
 * and resets the list, and `selectSub` narrows it. The two active ids are shared state that the
 * list's `fetch` reads at each request, so they must be set before `list.reset`. Subcategories are
 * kept per tab in `subCategoryMap`.
 */
import { computed, ref, shallowRef } from 'vue'
import { usePagedList } from '@/composables/usePagedList'
import { core } from '@/core'
import { onLoad } from '@/platform/pages'
import { shareIntoChat } from '@/utils/chat/shareIntoChat'
import { categoriesIn, childrenOf, contentPayloadOf, pickTabsFromTypes } from './categories'
import type { StudyCategory, StudyContentItem, StudyContentPage } from './study.dto'

const PAGE_SIZE = 20

/** Undefined when the server refused; the member has been told then. */
async function fetchTypes(action: string, query: Record<string, unknown>): Promise<StudyCategory[] | undefined> {
  // An empty array means that the server answered without categories, which callers must tell
  // apart from the undefined of a refusal.
  const reply = await core.serve('varezi', action, query)
  return reply && categoriesIn(contentPayloadOf<Record<string, unknown>>(reply))
}

/** The requests by which different versions of the content module return the categories, the most common first. */
const categoryRequests = [['type', { pid: '0', page: 1 }], ['cate', { pid: '0', page: 1 }], ['type', { page: 1 }], ['cate', { page: 1 }]] as const

export function useStudyCentre() {
  const categoryList = shallowRef<StudyCategory[]>([])
  const subCategoryMap = shallowRef<Record<string, StudyCategory[]>>({})
  const activeTid = ref('')
  const activeSubTid = ref('')
  const loadingTypes = ref(true)
  const failed = ref(false)

  const list = usePagedList<StudyContentItem>({
    async fetch(page) {
      // The subcategory wins over the tab. An empty `activeSubTid` parses to NaN and yields to
      // `activeTid`: "" and "12" give 12. A tab id that isn't numeric is sent as the text it is.
      const tid = Number.parseInt(activeSubTid.value) || Number.parseInt(activeTid.value) || activeTid.value
      const reply = await core.serve('varezi', 'content', { tid, page, pagesize: PAGE_SIZE })
      if (!reply)
        return
      const { list = [], total = 0 } = contentPayloadOf<StudyContentPage>(reply)
      return { rows: list, total }
    },
    key: ({ id }) => id,
  })

  // The added entry has id 0, which `selectSub` turns into no subcategory. A tab without
  // subcategories gets no such entry either.
  const subCategories = computed(() => {
    const rows = subCategoryMap.value[activeTid.value] ?? []
    return rows.length ? [{ id: 0, name: '全部' }, ...rows] : []
  })

  // Tries the requests in turn until one yields categories. A refusal ends the attempts, while an
  // empty answer moves on to the next request. If all are empty, loading ends with no tabs and
  // without `failed`.
  async function loadCategoryTypes() {
    failed.value = false
    try {
      for (const [action, query] of categoryRequests) {
        const rows = await fetchTypes(action, query)
        if (!rows) {
          failed.value = true
          return
        }
        categoryList.value = pickTabsFromTypes(rows)
        if (categoryList.value.length)
          break
      }
      loadingTypes.value = false
    }
    catch (error) {
      failed.value = true
      throw error
    }
    // On a repeated load, `select` does nothing if this tab is already the active one.
    if (categoryList.value[0])
      select(String(categoryList.value[0].id))
  }

  function select(tid: string) {
    if (tid === activeTid.value)
      return
    activeTid.value = tid
    // A subcategory of the former tab would otherwise take precedence in `fetch`.
    activeSubTid.value = ''
    void loadSubCategories(tid)
    void list.reset()
  }

  function selectSub({ id }: Pick<StudyCategory, 'id'>) {
    const sub = Number(id) > 0 ? String(id) : ''
    if (sub === activeSubTid.value)
      return
    activeSubTid.value = sub
    void list.reset()
  }

  // An empty array is truthy, so a tab without subcategories isn't asked for again. A refusal
  // stores nothing, and selecting the tab later repeats the request.
  async function loadSubCategories(tid: string) {
    if (subCategoryMap.value[tid])
      return
    const rows = await fetchTypes('type', { pid: tid, page: 1 })
    // Rows with another parent are filtered out, in case the reply holds more than the children of
    // `tid`. The map is copied because a shallow ref doesn't notice a change inside it.
    if (rows)
      subCategoryMap.value = { ...subCategoryMap.value, [tid]: childrenOf(rows, Number(tid)) }
  }

  const doShare = () => shareIntoChat({
    title: '学习中心',
    url: core.page('commission/study-center'),
    cover: list.rows.value[0]?.cover ?? '',
    desc: 'Orvane学习中心 · 功能讲解 / 奖励机制 / Orvane文化 / 平台规则 / 平台协议',
    fromUser: core.userinfo.nickname ?? '',
    style: 'large',
    extra: 'share-study-center-entry',
  }, { spct: '学习中心' })

  onLoad(loadCategoryTypes)
  return { categoryList, subCategories, activeTid, activeSubTid, loadingTypes, failed, list, loadCategoryTypes, select, selectSub, doShare }
}
