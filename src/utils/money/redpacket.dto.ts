/** A red packet, or a lucky bag, as the server reports it. */
export interface RedPacket {
  id: number
  /** 0 in a private chat */
  gid: number
  /** the only one who may open it, 0 for everybody */
  touid: number
  /** the sender */
  uid: number
  nickname: string
  avatar: string
  /** 1 somebody may open it, 2 nothing is left, 3 the rest has gone back to the sender */
  status: number
  amount: string
  /** what nobody has taken */
  balance: string
  counts: number
  /** how many shares are left */
  remain: number
  remark: string
  /** yuan */
  service_fee: number
  /** "netpoints" for a lucky bag, which holds points instead of yuan */
  pay_asset: string
  expire_hidden?: boolean
}
