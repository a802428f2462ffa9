/** An order in the member's list. */
export interface ListedOrder {
  tid: string
  /** 0 unpaid, 2 cancelled */
  status: number
  /** the state in words */
  state: string
  datetime: string
  /** in yuan */
  amount: string
  /** the route that opens it; the cashier's while it is unpaid */
  url: string
  /** `covor`, `avatar` and `cover`: the first one that isn't empty is shown */
  setting: { title: string, covor: string, avatar: string, cover: string }
}

export interface OrderList {
  title: string
  list: ListedOrder[]
}
