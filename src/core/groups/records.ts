/** A group as its own page and the pages around it read it. */
export interface GroupInfo {
  id: number
  name: string
  pic: string
  /** the founder */
  uid: number
  /** of the founder */
  nickname: string
  members: number
  /** 0 for the highest level, which has no limit */
  members_max: number
  upgradevip: boolean
  /** HTML */
  description: string
  /** HTML */
  notice: string
  /** changes with the notice */
  noticedate: number
  /** joined by "," */
  tags: string
  province: string
  city: string
  dist: string
  address: string
  /** latitude and longitude joined by ",", empty for none */
  position: string
  /** who may join: 0 everybody, 1 of the same city, 2 of the same district, 3 of the same province */
  localjoin_mode: number
  allowjoin: number
  joinaudit: number
  /** yuan */
  fee: number
  /** flow tickets that the founder gives each who pays to join */
  gift_credit1: number
}

/** One row of the members of a group. */
export interface GroupMember {
  uid: number
  nickname: string
  avatar: string
  /** 1: a member */
  status: number
  ismanager: number
  /** 0 free to write, 1 muted for good, else when the mute ends (seconds) */
  notalking: number
  /** the group */
  cid?: number
  /** class of the name */
  style?: string
  /** a tag beside the name */
  title?: string
  /** class of that tag */
  extra?: string
  /** class of the same text on the picture, which has none without it */
  badge?: string
}

export interface GroupApplication {
  id: number
  uid: number
  nickname: string
  avatar: string
  /** the applicant's reason */
  content: string
  datetime: string
  /** 0 waits, 1 agreed, 2 refused */
  status: number
  /** why it was refused */
  remark: string
}

export interface GroupMemberList {
  title: string
  groupname: string
  group: { id: number, uid: number, ismanager: boolean | number, isfounder: boolean | number }
  members: GroupMember[]
  newapplys: GroupApplication[]
  total: number
  display_total?: number | string | null
  has_more: 0 | 1
  pagesize: number
}
