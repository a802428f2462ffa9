/** Something that balance is exchanged into. */
export interface Exchangeable {
  switch: boolean
  name: string
  /** how much of it one yuan buys */
  proportion: number
}

/** The wallet as "credit" gives it. Amounts are texts in yuan, or counts of points. */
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
    /** the member's group has a page */
    vip: boolean
    /** the lowest withdrawals in yuan, 0 for none */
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
