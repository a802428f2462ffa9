import type { RedPacket } from '@/utils/money/redpacket.dto'

/** What a packet to one member or group may be. */
export interface RedPacketPostData {
  title: string
  member: { uid: number, avatar: string, nickname: string }
  group: { id: number, members: number, pic: string, name: string }
  /** a group may choose how the amount is split */
  rankpack: boolean
  /** 0 for no limit */
  maxcounts: number
  /** a count to begin with; the greatest one is fixed */
  curcounts: number
  /** anything but 0 hides the remark */
  shownum: number
  /** a group may get a lucky bag */
  fudai_enabled: boolean
  task_type?: number
  random_amount_options?: number[]
  default_remark?: string
  default_amount?: number
}

export interface Receiver {
  avatar: string
  nickname: string
  /** as it is shown */
  datetime: string
  amountGrab: string
}

export interface RedPacketDetail {
  title: string
  redpacket: RedPacket
  receivers: Receiver[]
  /** the viewer's share, with the id 0 for none */
  received: { id: number, amount: string }
  grabSummary?: string
}

export interface PacketRecord extends Pick<RedPacket, 'id' | 'remark' | 'avatar' | 'nickname' | 'remain' | 'status'> {
  /** as it is shown */
  datetime: string
  /** the viewer has had a share */
  grabed: boolean
}

export interface PacketRecords {
  title: string
  records: PacketRecord[]
}
