/** Points that the member can buy with their balance. */
export interface Exchangeable {
  switch: boolean
  name: string
  /** points for one yuan */
  proportion: number
}

/** The reply of "credit". Amounts are texts, in yuan or points. */
export interface WalletData {
  title: string
  /** points */
  credit: Exchangeable
  /** lucky-bag points; `url` is the route of their ledger */
  networkPoints?: Exchangeable & { url: string }
  switchs: {
    recharge: boolean
    cash: boolean
    commission: boolean
    exchange: boolean
    exchangeNetworkPoints: boolean
    /** the page about membership levels is available */
    vip: boolean
    /** minimum withdrawals in yuan, 0 for no minimum */
    minCash: number
    minCommission: number
  }
  texts: Record<'recharge' | 'cash' | 'exchange' | 'exchangeNetworkPoints' | 'balance' | 'commission', string>
  /** one line below the member's name */
  leveltext: string
  /** absent when the server doesn't say */
  payPassword?: boolean
  urls: { recharge: string, credit2: string, credit1: string }
  userinfo: {
    uid: number
    nickname: string
    avatar: string
    group: { title: string }
    credit1: string
    credit2: string
    credit3: string
    network_points: string
    /** this member may not withdraw */
    close_withdrawal: boolean
  }
}
