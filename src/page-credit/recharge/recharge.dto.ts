import type { ServerReply } from '@/core/reply.dto'

export type RechargeView = 'recharge' | 'passcode'

export interface RechargeData {
  title: string
  /** the view shown first */
  curview: RechargeView
  /** HTML */
  notice: string
  /** in yuan */
  recharge_amounts: number[]
  /** `passcode` is above 0 when prepaid card codes are accepted; `buylink` opens the shop for them */
  passcode: { passcode: number, buylink: string }
}

/** The new order, or another page in `redirect`. */
export interface RechargeReply extends ServerReply {
  message?: { tid: string }
}
