import type { ServerReply } from '@/core/reply.dto'

/** Balance, points and lucky-bag points. */
export type TransferMode = 'credit2' | 'credit1' | 'netpoints'

/** Fees are in percent. */
export interface TransferData {
  title: string
  /** who receives it */
  member: { uid: number, nickname: string, avatar: string }
  isfriend: boolean
  creditname: string
  /** points may be transferred */
  transfer1: boolean
  credit1transfercashfee: number
  credit2transfercashfee: number
  netpointsTransfer: boolean
  netpointsname: string
  netpointsTransferCashfee: number
  transferRequireRealname: boolean
  realnameVerified: boolean
  /** The member's points have no transfer limit. Otherwise `outflow_remaining` may still be transferred. */
  outflow_unlimited?: boolean
  outflow_remaining?: number
}

/** The new order, or a text with another page in `redirect`. */
export interface TransferReply extends ServerReply {
  message?: string | { message: string, tid: string }
}
