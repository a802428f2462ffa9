/**
 * Turns a withdrawal record into one of three shared display objects, so callers must not modify
 * the result. A string in `status_enum` decides alone; without one, `status` and `paid` do.
 */
export const WITHDRAW_STATUS_RECEIVED = 'received'
export const WITHDRAW_STATUS_REVIEWING = 'reviewing'
export const WITHDRAW_STATUS_REJECTED = 'rejected'

/** The state of a withdrawal. Older servers send it as two numbers. */
export interface WithdrawState {
  status_enum?: string
  status?: number
  paid?: number
}

export interface WithdrawStatus {
  enum: 'received' | 'reviewing' | 'rejected'
  label: string
  cls: string
}

const received: WithdrawStatus = { enum: WITHDRAW_STATUS_RECEIVED, label: '已到账', cls: 'bg-green' }
const reviewing: WithdrawStatus = { enum: WITHDRAW_STATUS_REVIEWING, label: '审核中', cls: 'bg-orange' }
const rejected: WithdrawStatus = { enum: WITHDRAW_STATUS_REJECTED, label: '已拒绝', cls: 'bg-red' }

export function mapWithdrawStatus(record?: WithdrawState | null): WithdrawStatus {
  // An unknown or empty string means under review, even beside `status` 1 and `paid` 1.
  if (typeof record?.status_enum === 'string')
    return [received, rejected].find(status => status.enum === record.status_enum) ?? reviewing
  const { status = 0, paid = 0 } = record ?? {}
  if (status === 0 || (status === 1 && paid === 0))
    return reviewing
  // Reached by -1 or by 1 with a `paid` other than 0: 1 and 2 give rejected.
  return status === 1 && paid === 1 ? received : rejected
}
