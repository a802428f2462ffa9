/*
 * Feeds a paged list from an operator route and keeps the server's total beside it. A failed or
 * refused page shows a message and returns nothing, which leaves `total` as it was.
 */
import { ref } from 'vue'
import { core } from '@/core'
import type { ServerReply } from '@/core/record'
import { toInteger } from '@/core/values'
import { usePagedList } from '@/utils/usePagedList'
import { payloadOf } from '../replies'

const PAGE_SIZE = 20

/** A list of an operator's, which tells how many rows there are in all. */
export function useServerList<Row>(route: string, key: (row: Row) => number, filter: () => Record<string, unknown> = () => ({})) {
  const total = ref(0)

  const list = usePagedList<Row>({
    async fetch(page) {
      // `page` and `pagesize` come after the filter, so a filter cannot override them.
      const reply = await core.get<ServerReply | null>(route, { ...filter(), page, pagesize: PAGE_SIZE }, { quiet: true }).catch(() => undefined)
      if (reply === undefined) {
        core.toast('网络异常，请下拉刷新重试')
        return
      }
      if (reply?.type === 'error') {
        core.report(reply, true)
        return
      }
      const payload = payloadOf(reply)
      total.value = toInteger(payload?.total)
      // A null reply or one without an `items` array gives an empty page.
      return { rows: Array.isArray(payload?.items) ? payload.items as Row[] : [], total: total.value }
    },
    key,
  })

  return { list, total }
}
