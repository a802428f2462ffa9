import type { GroupInfo, GroupMember } from '@/core/groups/groups.dto'

/** The members that the page shows in its grid. */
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
  /** the viewer's own part in the group */
  groupmember: {
    id: number
    uid: number
    /** 1: a member */
    status: number
    nickname: string
    muted: number
  }
  ismanager: boolean
  /** applications that wait */
  applys: number
  members: GridMember[]
  /** picture of the code that leads here */
  qrcode: string
  isreport: boolean
  /** flow tickets for each who pays to join */
  join_gift_tokens: number
  /** link that leads here */
  entry: string
  shareinfo: { title: string, url: string, cover: string, desc: string }
}
