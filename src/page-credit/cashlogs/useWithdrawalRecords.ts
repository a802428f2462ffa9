/*
 * Lists the member's withdrawals under a title, requesting "credit/cashlogs" by page number and
 * leaving the paging to `useTitledList`.
 */
import { useTitledList } from '@/composables/useTitledList'
import { core } from '@/core'
import type { WithdrawalLog } from './cashlogs.dto'

export const useWithdrawalRecords = () => useTitledList({
  title: '我的提现记录',
  fetch: page => core.get<WithdrawalLog>('credit/cashlogs', { page }),
  rows: ({ logs }) => logs,
  ends: page => page === 1,
})
