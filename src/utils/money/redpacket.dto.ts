/** A red packet, or a lucky bag, as the server reports it. */
export interface RedPacket {
  id: number
  /** 0 in a private chat */
  gid: number
  /** uid of the only member who may open it, 0 for everybody */
  touid: number
  /** the sender */
  uid: number
  nickname: string
  avatar: string
  /** 1 can be opened, 2 empty, 3 the rest was returned to the sender */
  status: number
  amount: string
  /** the remaining amount */
  balance: string
  counts: number
  /** number of remaining shares */
  remain: number
  remark: string
  /** yuan */
  service_fee: number
  /** "netpoints" for a lucky bag, which holds points instead of yuan */
  pay_asset: string
  expire_hidden?: boolean
}
