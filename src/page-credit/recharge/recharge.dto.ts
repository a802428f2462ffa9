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
  /** `passcode` is above 0 where codes of prepaid cards are taken; `buylink` leads to who sells them */
  passcode: { passcode: number, buylink: string }
}

/** A new order, or where to go instead. */
export interface RechargeReply extends ServerReply {
  message?: { tid: string }
}
