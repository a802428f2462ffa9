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
  /** Points may leave without a limit; else so many of them are left. */
  outflow_unlimited?: boolean
  outflow_remaining?: number
}

/** The new order, or a text and where to go instead. */
export interface TransferReply extends ServerReply {
  message?: string | { message: string, tid: string }
}
