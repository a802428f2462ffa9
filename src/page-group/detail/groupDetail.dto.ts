import type { GroupInfo, GroupMember } from '@/core/groups/groups.dto'

/** A member in the grid of the page. */
export type GridMember = Pick<GroupMember, 'uid' | 'avatar'> & {
  pic?: string
  nickname?: string | null
  group_nickname?: string | null
  mc_nickname?: string | null
  remark?: string | null
}

/** The reply of "group/detail". */
export interface GroupDetailReply {
  title: string
  group: GroupInfo
  /** the viewer's own membership */
  groupmember: {
    id: number
    uid: number
    /** 1: a member */
    status: number
    nickname: string
    muted: number
  }
  ismanager: boolean
  /** number of pending applications */
  applys: number
  members: GridMember[]
  /** URL of the QR code that opens this page */
  qrcode: string
  isreport: boolean
  /** flow tickets given to each member who pays to join */
  join_gift_tokens: number
  /** link to this page */
  entry: string
  shareinfo: { title: string, url: string, cover: string, desc: string }
}
