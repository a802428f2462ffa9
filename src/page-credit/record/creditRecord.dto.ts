import type { WithdrawState } from '@/utils/money/withdrawStatus'

/** A transaction of an account. */
export interface FundsLogEntry extends WithdrawState {
  id?: number
  remark: string
  /** positive for income */
  num: string
  createdate: string
  /** the amount is frozen until it is released */
  is_frozen_pending: boolean
  /** the invited member that a reward is for */
  invite_nickname: string
  /** why a withdrawal was rejected */
  audit_remark: string
}

export interface FundsLog {
  title: string
  /** the account shown */
  op: string
  /** the accounts' names, in the order of their tabs */
  ops: Record<string, string>
  logs: FundsLogEntry[]
}
