export interface CuteNumberItem {
  id: number
  numbers: string
  /** yuan, 0 for free */
  price: number
}

export interface CuteNumbers {
  title: string
  userinfo: { uid: number, nickname: string, avatar: string, userid: string }
  /** what account numbers are called */
  account: string
  numbers: CuteNumberItem[]
  /** an order that waits to be paid; its `id` is 0 without one */
  paylog: { id: number, tid: string }
}
