import { ref } from 'vue'
import { usePagedList } from '@/composables/usePagedList'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import type { BlockProps } from './blockProps'
import type { GoodsParams } from './params'
import type { DiyGoods, DiyGoodsPage } from './qamDiy.dto'

/** goods on a page */
const PAGE_SIZE = 10

/** The goods of a block: the first page, and the next one each time the member reaches the end of the list. */
export function useGoods({ params, isMore = 0 }: BlockProps<GoodsParams>) {
  /** 1 while there may be more goods, as `qam-more` expects */
  const loading = ref(1)

  const list = usePagedList<DiyGoods>({
    // Goods have no id.
    key: () => undefined,
    async fetch(page) {
      const reply = await core.get<DiyGoodsPage | ServerReply>('mall/diy.goods', { page, limit: PAGE_SIZE, goodsId: params.goodsId, isMore })
      if (core.isServerReply(reply))
        return undefined
      const { total, lastPage, list: goods } = reply as DiyGoodsPage
      if (page === 1 && total > 0 && lastPage <= 1)
        loading.value = 0
      return { rows: goods, more: lastPage > page }
    },
  })
  void list.refresh()

  function pageLower() {
    if (list.finished.value)
      loading.value = 0
    else
      void list.loadMore()
  }

  return { goods: list.rows, key: list.key, failed: list.failed, loading, pageLower }
}
