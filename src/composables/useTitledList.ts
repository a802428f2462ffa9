import { ref } from 'vue'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { usePage } from '@/platform/pages'
import { usePagedList } from './usePagedList'

interface TitledListOptions<Reply, Row> {
  /** until the server gives one */
  title: string
  fetch: (page: number) => Promise<Reply | ServerReply>
  rows: (reply: Reply) => Row[]
  /** the first reply brings all rows */
  single?: boolean
  /** whether the page ends when the server refuses this part of the list */
  ends?: (page: number) => boolean
}

const idOf = (row: { id?: number | string }) => row.id

/** The list of a page that its replies also name. */
export function useTitledList<Reply extends object, Row extends object>(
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
      const shown = rows(reply)
      return {
        // Rows that come without an id are known by their place.
        rows: shown.map((row, index) => ({ ...row, id: idOf(row) ?? `${page}.${index}` })),
        ...single && { more: false },
      }
    },
    key: row => row.id,
  })

  return { title, list }
}
