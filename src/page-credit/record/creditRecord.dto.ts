import type { WithdrawState } from '@/utils/money/withdrawStatus'

/** One movement of an account. */
export interface FundsLogEntry extends WithdrawState {
  id?: number
  remark: string
  /** above zero for what came in */
  num: string
  createdate: string
  /** it waits to be released */
  is_frozen_pending: boolean
  /** whom an invitation's reward is for */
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
