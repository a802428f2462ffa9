import { reactive } from 'vue'
import { type ListPage, type PagedRows, usePagedList } from './usePagedList'

/**
 * A list of chat messages to choose from, newest first. `fetch` gets the id of the oldest loaded message, or 0 for the
 * newest page.
 */
export function useMessagePicker<Message extends { id: number }>(fetch: (before: number) => Promise<ListPage<Message> | undefined>) {
  const picked = reactive(new Set<number>())
  const list: PagedRows<Message> = usePagedList<Message>({
    fetch: page => fetch(page === 1 ? 0 : Math.min(...list.rows.value.map(({ id }) => id))),
    key: ({ id }) => id,
  })

  function restart() {
    picked.clear()
    return list.reset()
  }

  function toggle(id: number) {
    if (!picked.delete(id))
      picked.add(id)
  }

  const pickAll = () => list.rows.value.forEach(({ id }) => picked.add(id))
  /** in the order of the chat */
  const chosen = () => [...picked].sort((one, other) => one - other)

  return { list, picked, restart, toggle, pickAll, chosen }
}
