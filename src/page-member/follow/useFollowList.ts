import { ref } from 'vue'
import { core } from '@/core'
import { CallFailed } from '@/core/callFailed'
import type { ServerReply } from '@/core/reply.dto'
import { isRecord } from '@/shared/values'
import { type ListPage, usePagedList } from '@/composables/usePagedList'
import type { FollowPage, FollowRow } from './follow.dto'

const PAGE = 20
/** rows that the server gives at once */
const MOST = 200

/** Installations also send rows of members who are gone. */
export const formatRows = (rows: FollowRow[]) => rows.filter(({ uid }) => uid > 0)

/** Members from the server, page by page; `query` says which when it is called. */
export function useFollowList(query: () => { route: 'follow/following' | 'follow/fans', keyword: string }) {
  const trouble = ref('')
  /** pages that the first one stood for besides itself */
  let ahead = 0

  async function ask(page: number, pagesize: number): Promise<FollowPage | string> {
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
      // Who comes back from a card finds the place in the list again.
      const pages = page === 1 ? Math.min(MOST / PAGE, Math.max(1, Math.ceil(list.rows.value.length / PAGE))) : 1
      const reply = await ask(page === 1 ? 1 : page + ahead, pages * PAGE)
      if (typeof reply === 'string') {
        trouble.value = reply
        return
      }
      // The server may have given fewer than that.
      if (page === 1)
        ahead = Math.max(1, Math.floor(reply.list.length / PAGE)) - 1
      return { rows: formatRows(reply.list) }
    },
    key: row => row.uid,
  })

  /** Changes what shows of somebody, who may be gone from the list by now. */
  function patch(uid: number, changes: Partial<FollowRow>) {
    const row = list.rows.value.find(row => row.uid === uid)
    if (row)
      list.update({ ...row, ...changes })
  }

  return { list, trouble, patch }
}
