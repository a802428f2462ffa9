import { ref } from 'vue'
import { type ListPage, usePagedList } from '@/composables/usePagedList'
import { core } from '@/core'
import { CallFailed } from '@/core/callFailed'
import type { ServerReply } from '@/core/reply.dto'
import { isRecord } from '@/shared/values'
import type { FollowPage, FollowRow } from './follow.dto'

const PAGE_SIZE = 20
/** the most rows that the server sends at once */
const MAX_ROWS = 200

/** Removes rows of deleted members, which some servers send. */
export const formatRows = (rows: FollowRow[]) => rows.filter(({ uid }) => uid > 0)

/** A paged list of members. `query` returns the route and the search text when a page is requested. */
export function useFollowList(query: () => { route: 'follow/following' | 'follow/fans', keyword: string }) {
  const failureText = ref('')
  let pagesize = PAGE_SIZE

  async function loadPage(page: number): Promise<FollowPage | string> {
    const { route, keyword } = query()
    try {
      const reply = await core.get<FollowPage | ServerReply>(route, { page, pagesize, keyword }, { quiet: true })
      if (core.isServerReply(reply))
        return String(reply.message || '列表加载失败，请稍后重试')
      return isRecord(reply) ? reply : '列表数据异常，请重新加载'
    }
    catch (error) {
      if (error instanceof CallFailed)
        return '网络异常，请重新加载'
      throw error
    }
  }

  const list = usePagedList<FollowRow>({
    async fetch(page): Promise<ListPage<FollowRow> | undefined> {
      // A refresh loads as many rows as are shown, so that the scroll position stays. The pages after it are as long.
      if (page === 1)
        pagesize = Math.min(MAX_ROWS, Math.max(1, Math.ceil(list.rows.value.length / PAGE_SIZE)) * PAGE_SIZE)
      const reply = await loadPage(page)
      if (typeof reply === 'string') {
        failureText.value = reply
        return
      }
      return { rows: formatRows(reply.list) }
    },
    key: row => row.uid,
  })

  /** Updates a row, if it is still in the list. */
  function patch(uid: number, changes: Partial<FollowRow>) {
    const row = list.rows.value.find(row => row.uid === uid)
    if (row)
      list.update({ ...row, ...changes })
  }

  return { list, failureText, patch }
}
