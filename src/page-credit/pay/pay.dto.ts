import type { ServerReply } from '@/core/reply.dto'

/** An order. Its amounts are in yuan, or in lucky-bag points where these are all that pays it. */
export interface PayLog {
  tid: string
  /** what is due */
  amount: number
  /** before the discount */
  actual: number
  /** the price in points, 0 when they don't pay it */
  credit1LevelUp: number
  setting: {
    title: string
    cover: string
    summary: string
    /** what kind of thing is sold, such as "upgradevip" */
    type: string
    /** the page to open after the payment */
    redirect: string
    /** above 0 when the order expires */
    expire: number
    expiredate: string
  }
}

/** A method to pay on a web page of its own. */
export interface ThirdPayment {
  nid: string
  name: string
  desc: string
  icon: string
  url: string
  /** 1 when it is offered */
  status: number
}

/** An order with every method to pay it, as "credit/defray" gives it. */
export interface CashierData {
  title: string
  /** the member has set one */
  payPassword: boolean
  payments: {
    balance: boolean
    network_points: boolean
    /** 0 off, 1 through the phone's payment app, 2 on a web page */
    wxpay: number
    alipay: number
  }
  /** a gift out of the lucky-bag points */
  pointsOnly: boolean
  balance: number
  credit1: number
  creditname: string
  networkPoints: number
  networkPointsName: string
  paylog: PayLog
  /** the discount */
  discountamout: number
  /** percent */
  cashfeeRate: number
  thirdPayments: ThirdPayment[]
  /** whose order it is, when it is somebody else's */
  proxy: { is_proxy: boolean, beneficiary_uid: number, beneficiary_nickname: string, order_title: string }
  /** lucky-bag points and cash together, in yuan */
  combined: { eligible: boolean, orig_amount: number, netpoints: number, cash: number }
  iosProductPaymentPolicy: { purchaseBlocked: boolean, message: string, webPurchaseUrl: string }
}

/** A payment app asks for `orderinfo`. */
export interface SubmitReply extends ServerReply {
  message?: { orderinfo: string }
}
