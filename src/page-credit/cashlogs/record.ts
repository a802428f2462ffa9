import type { WithdrawState } from '@/utils/withdrawStatus'

export interface WithdrawalRecord extends WithdrawState {
  id?: number | string
  /** asked for, in yuan */
  amount: number | string
  /** paid out after the fees */
  actual: number | string
  method: string
  user_remark?: string
  /** the reviewer's */
  audit_remark?: string
  createtime: string
}

export interface WithdrawalLog {
  title?: string
  logs?: WithdrawalRecord[]
  pageSize?: number | string
}
