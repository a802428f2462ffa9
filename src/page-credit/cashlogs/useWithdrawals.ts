/*
 * Pages through the member's withdrawals; the first page also sets the title, falling back to the
 * current one.
 */
import { ref } from 'vue'
import { core } from '@/core'
import { usePage } from '@/platform/pages'
import { usePagedList } from '@/utils/usePagedList'
import { pageRows } from '../pageRows'
import type { WithdrawalLog } from './types'

export function useWithdrawals() {
  const { setTitle } = usePage()
  const title = ref('我的提现记录')

  const list = usePagedList({
    async fetch(page) {
      const reply = await core.get<WithdrawalLog>('credit/cashlogs', { page })
      if (core.isServerReply(reply)) {
        core.report(reply, page === 1)
        return
      }
      if (page === 1) {
        title.value = reply.title || title.value
        setTitle(title.value)
      }
      // A `pageSize` of "20" makes 20 rows a full page, so more are expected. Zero or an
      // unreadable size becomes undefined, which selects the default of `pageRows`.
      return pageRows(Array.isArray(reply.logs) ? reply.logs : [], page, Number(reply.pageSize) || undefined)
    },
    key: row => row.id,
  })

  return { title, list }
}
