import type { WithdrawState } from '@/utils/money/withdrawStatus'

export interface WithdrawalRecord extends WithdrawState {
  id?: number
  /** the requested amount in yuan */
  amount: string
  /** paid out after the fees */
  actual: string
  method: string
  user_remark: string
  /** the reviewer's */
  audit_remark: string
  createtime: string
}

export interface WithdrawalLog {
  title: string
  logs: WithdrawalRecord[]
  pageSize: number
}
