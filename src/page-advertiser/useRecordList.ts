import { shallowRef } from 'vue'
import { usePagedList } from '@/composables/usePagedList'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { isRefused } from '@/utils/requests/replyPayload'

interface RecordPage<Row> {
  list: Row[]
  pagesize: number
}

interface RecordListOptions {
  /** extra query fields, read before each request */
  filter?: () => Record<string, unknown>
  /** replaces the usual toast when a request fails */
  failureText?: string
}

/** A paged list whose replies also contain totals. `page` is the latest reply, as returned by `read`. */
export function useRecordList<Row extends { id?: number }, Page extends RecordPage<Row>>(route: string, read: (reply: unknown) => Partial<Page>, { filter, failureText }: RecordListOptions = {}) {
  const page = shallowRef<Partial<Page>>({})

  const list = usePagedList<Row>({
    async fetch(number) {
      const reply = await core.get<ServerReply | null>(route, { ...filter?.(), page: number }, { failureText })
      if (!reply || isRefused(reply)) {
        core.report(reply, number === 1)
        return
      }
      page.value = read(reply)
      return { rows: page.value.list ?? [] }
    },
    key: ({ id }) => id,
  })

  return { page, list }
}
