import { ref } from 'vue'
import { usePagedList } from '@/composables/usePagedList'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import type { RowsPage } from '../operator.dto'

const PAGE_SIZE = 20

/** A paged list of an operator route, with the total number of rows. `read` returns the payload of a reply. */
export function useOperatorList<Row>(route: string, read: (reply: unknown) => Partial<RowsPage<Row>> | undefined, key: (row: Row) => number, filter: () => Record<string, unknown> = () => ({})) {
  const total = ref(0)

  const list = usePagedList<Row>({
    async fetch(page) {
      const reply = await core.get<ServerReply | null>(route, { ...filter(), page, pagesize: PAGE_SIZE }, { failureText: '网络异常，请下拉刷新重试' })
      if (reply?.type === 'error') {
        core.report(reply, true)
        return
      }
      const { items: rows = [], total: all = 0 } = read(reply) ?? {}
      total.value = all
      return { rows, total: all }
    },
    key,
  })

  return { list, total }
}
