import type { ServerReply } from '@/core/reply.dto'

/** An order. Its amounts are in yuan, or in lucky-bag points when it can only be paid with those. */
export interface PayLog {
  tid: string
  /** the amount due */
  amount: number
  /** before the discount */
  actual: number
  /** the price in points, 0 when points aren't accepted */
  credit1LevelUp: number
  setting: {
    title: string
    cover: string
    summary: string
    /** the kind of product, such as "upgradevip" */
    type: string
    /** the page to open after the payment */
    redirect: string
    /** above 0 when the order expires */
    expire: number
    expiredate: string
  }
}

/** A payment method that opens a web page. */
export interface ThirdPayment {
  nid: string
  name: string
  desc: string
  icon: string
  url: string
  /** 1 when it is available */
  status: number
}

/** The reply of "credit/defray": an order with its payment methods. */
export interface CashierData {
  title: string
  /** the member has set a pay password */
  payPassword: boolean
  payments: {
    balance: boolean
    network_points: boolean
    /** 0 off, 1 through the phone's payment app, 2 on a web page */
    wxpay: number
    alipay: number
  }
  /** a gift paid with lucky-bag points only */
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
  /** the owner of the order, when the member pays for somebody else */
  proxy: { is_proxy: boolean, beneficiary_uid: number, beneficiary_nickname: string, order_title: string }
  /** a payment with lucky-bag points and cash, in yuan */
  combined: { eligible: boolean, orig_amount: number, netpoints: number, cash: number }
  iosProductPaymentPolicy: { purchaseBlocked: boolean, message: string, webPurchaseUrl: string }
}

/** `orderinfo` is passed on to the payment app. */
export interface SubmitReply extends ServerReply {
  message?: { orderinfo: string }
}
