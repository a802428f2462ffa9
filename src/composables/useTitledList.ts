import { ref } from 'vue'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { usePage } from '@/platform/pages'
import { usePagedList } from './usePagedList'

interface TitledListOptions<Reply, Row> {
  /** shown until the server sends a title */
  title: string
  fetch: (page: number) => Promise<Reply | ServerReply>
  rows: (reply: Reply) => Row[]
  /** the first reply brings all rows */
  single?: boolean
  /** whether a refusal of this page of the list closes the app's page */
  ends?: (page: number) => boolean
}

/** A paged list whose replies also contain the title of the page. */
export function useTitledList<Reply extends object, Row extends { id?: number | string }>(
  { title: first, fetch, rows, single, ends }: TitledListOptions<Reply, Row>,
) {
  const { setTitle } = usePage()
  const title = ref(first)
  setTitle(first)

  const list = usePagedList({
    async fetch(page) {
      const answer = await fetch(page)
      if (core.isServerReply(answer)) {
        core.report(answer, ends?.(page))
        return
      }
      const reply = answer as Reply
      if (page === 1 && 'title' in reply && reply.title) {
        title.value = String(reply.title)
        setTitle(title.value)
      }
      return { rows: rows(reply), ...single && { more: false } }
    },
    key: ({ id }) => id,
  })

  return { title, list }
}
