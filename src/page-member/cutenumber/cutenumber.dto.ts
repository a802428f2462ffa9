export interface CuteNumberItem {
  id: number
  numbers: string
  /** yuan, 0 for free */
  price: number
}

export interface CuteNumbers {
  title: string
  userinfo: { uid: number, nickname: string, avatar: string, userid: string }
  /** the site's name for account numbers */
  account: string
  numbers: CuteNumberItem[]
  /** an unpaid order; its `id` is 0 if there is none */
  paylog: { id: number, tid: string }
}
