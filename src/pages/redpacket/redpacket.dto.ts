import type { RedPacket } from '@/utils/money/redpacket.dto'

/** The data and limits for sending a packet to a member or a group. */
export interface RedPacketPostData {
  title: string
  member: { uid: number, avatar: string, nickname: string }
  group: { id: number, members: number, pic: string, name: string }
  /** the sender may choose how the amount is split */
  rankpack: boolean
  /** 0 for no limit */
  maxcounts: number
  /** initial number of shares; if it equals `maxcounts`, it can't be changed */
  curcounts: number
  /** anything but 0 hides the remark */
  shownum: number
  /** lucky bags are available for groups */
  fudai_enabled: boolean
  task_type?: number
  random_amount_options?: number[]
  default_remark?: string
  default_amount?: number
}

interface Receiver {
  avatar: string
  nickname: string
  /** formatted time */
  datetime: string
  amountGrab: string
}

export interface RedPacketDetail {
  title: string
  redpacket: RedPacket
  receivers: Receiver[]
  /** the viewer's share; id 0 for none */
  received: { id: number, amount: string }
  grabSummary?: string
}

export interface PacketRecord extends Pick<RedPacket, 'id' | 'remark' | 'avatar' | 'nickname' | 'remain' | 'status'> {
  /** formatted time */
  datetime: string
  /** the viewer has claimed a share */
  grabed: boolean
}

export interface PacketRecords {
  title: string
  records: PacketRecord[]
}
