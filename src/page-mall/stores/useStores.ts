import { reactive, ref, shallowRef } from 'vue'
import { usePagedList } from '@/composables/usePagedList'
import { core } from '@/core'
import { usePage } from '@/platform/pages'
import { allCategories, type CategoryChoice, chosenCategory, initCate } from './category'
import type { MerchantCard, MerchantListReply } from './stores.dto'

export const orderList = [{ name: '默认排序', value: '' }, { name: '距离优先', value: 'distance' }, { name: '好评优先', value: 'star' }]

interface Search {
  keyword: string
  /** id of a category or subcategory, 0 for all */
  tid: number
  order: string
  tag: string
  /** Always 0, because the server knows the member's position. */
  latitude: number
  longitude: number
  /** sent to servers without categories */
  cateId?: string
}

/** The shop list of the mall, with its search and filters. */
export function useStores(tid: number) {
  const { setTitle } = usePage()
  const data = shallowRef<MerchantListReply>()
  const postData = reactive<Search>({ keyword: '', tid, order: '', tag: '', latitude: 0, longitude: 0 })
  const orderIndex = ref(0)
  const category = reactive({ list: [] as CategoryChoice[], value: [0, 0], name: allCategories })
  /** The search of the current list. Further pages use it, whatever is being typed meanwhile. */
  let shown: Search = postData
  let isSearching = false

  const list = usePagedList<MerchantCard>({
    async fetch(page) {
      const isFurther = page > 1
      const isSearch = data.value !== undefined && (isSearching || isFurther)
      if (!isFurther)
        shown = { ...postData }
      const reply = isSearch
        ? await core.ask<MerchantListReply>('mall/store', { ...shown, page, doSearch: 'true' }, { method: 'POST', stay: true, mask: !isFurther })
        : await core.ask<MerchantListReply>('mall/store', { ...shown, ...data.value && { page } })
      if (reply && !isSearch)
        applyReply(reply)
      return reply && { rows: reply.merchants }
    },
    // Shops of one chain may share a link.
    key: () => undefined,
  })

  /** Called for the full reply; the reply to a search contains shops only. */
  function applyReply(reply: MerchantListReply) {
    if (!data.value) {
      category.list = initCate(reply.categorys)
      if (!category.list.length)
        postData.cateId = ''
    }
    data.value = reply
    setTitle(reply.title)
  }

  function doSearch() {
    isSearching = true
    void list.refresh()
    isSearching = false
  }

  function doCategory(value: number[]) {
    const { tid, name } = chosenCategory(category.list, value)
    Object.assign(category, { value, name })
    postData.tid = tid
    doSearch()
  }

  function doOrder(index: number) {
    orderIndex.value = index
    postData.order = orderList[index]!.value
    doSearch()
  }

  function doTag(tag: string) {
    postData.tag = postData.tag === tag ? '' : tag
    doSearch()
  }

  return { data, list, postData, category, orderIndex, doSearch, doCategory, doOrder, doTag }
}

export type Stores = ReturnType<typeof useStores>
