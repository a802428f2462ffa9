import { shallowRef } from 'vue'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { isRefused } from '@/utils/requests/replyPayload'
import { usePagedList } from '@/composables/usePagedList'

interface RecordPage<Row> {
  list: Row[]
  pagesize: number
}

interface RecordListOptions {
  /** read for each page */
  filter?: () => Record<string, unknown>
  /** what the member reads when no reply comes, unless that is the usual */
  failureText?: string
}

/** A list whose replies also bring totals; `page` is the last of them, as `read` gives it. */
export function useRecordList<Row extends { id?: number }, Page extends RecordPage<Row>>(route: string, read: (reply: unknown) => Partial<Page>, { filter, failureText }: RecordListOptions = {}) {
  const page = shallowRef<Partial<Page>>({})

  const list = usePagedList<Row & { key: number | string }>({
    async fetch(number) {
      const reply = await core.get<ServerReply | null>(route, { ...filter?.(), page: number }, { failureText })
      if (!reply || isRefused(reply)) {
        core.report(reply, number === 1)
        return
      }
      page.value = read(reply)
      const rows: Row[] = page.value.list ?? []
      // Not every server numbers its rows; then they are known by their place.
      return { rows: rows.map((row, index) => ({ ...row, key: row.id ?? `${number}.${index}` })) }
    },
    key: ({ key }) => key,
  })

  return { page, list }
}
