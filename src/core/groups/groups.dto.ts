import type { GroupFloatIcon } from '@/shared/groups/floatIcon'

/** Whether a member came to a group by a shared link or by a scanned code. */
export type InviteSource = 'link' | 'scan'

/** The group as a WeChat mini program; servers write the names in either way. */
export interface GroupWxappLaunchMeta {
  appid: string
  originalId?: string
  original_id?: string
  launchPath?: string
  launch_path?: string
}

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
  /** CSS class of the name */
  style?: string
  /** a tag beside the name */
  title?: string
  /** CSS class of that tag */
  extra?: string
  /** CSS class of the tag on the picture, which is hidden without one */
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
  /** later pages may leave it out, like the two numbers below */
  group?: { id: number, uid: number, ismanager: boolean, isfounder: boolean }
  members: GroupMember[]
  newapplys: GroupApplication[]
  total?: number
  display_total?: number | null
  has_more: 0 | 1
  pagesize: number
}

/** One row of the public directory. */
export interface GroupListItem {
  id: number
  pic: string
  name: string
  members: number
  industry: string
  /** joined by "," */
  tags: string
  category_name: string
}

export interface GroupDirectory {
  title: string
  groups: GroupListItem[]
}

export interface GroupCategory {
  id: number
  name: string
  icon: string
  children?: GroupCategory[] | Record<string, GroupCategory>
}

/** Reply of "group/categorydata"; other servers write these lists in other ways too. */
export interface GroupCategoryData {
  groupCategory: GroupCategory[]
  groupTags: string[]
  industryTags: { id: number, name: string, children: { id: number, name: string }[] }[]
}

/** What the managers of a group decide about it, as it is read and saved. */
export interface GroupSettings {
  name: string
  /** stored path of the picture, not its address */
  pic: string
  /** of the picture beside the notice, likewise */
  description_img: string
  description: string
  /** 0: only the founder and the managers write */
  allowpost: number
  /** 1: members can neither chat in private nor become friends */
  protective: number
  allowjoin: number
  joinaudit: number
  /** yuan */
  fee: number | string
  /** the inviter's share of the fee in percent; empty for the site's own rule */
  commission_rate: number | string
  /** flow tickets that the founder gives each who pays to join */
  gift_credit1: number | string
  notice: string
  /** 1: neither searches nor the public directory find the group */
  ishide: number
  /** who may join: 0 everybody, 1 of the same city, 2 of the same district, 3 of the same province */
  localjoin_mode: number
  /** 1: invited members join without a review */
  auto_invite_join: number
  /** latitude and longitude joined by "," */
  position: string
  welcome: string
  /** minutes between two welcome messages */
  welcome_interval: number
  province: string
  city: string
  dist: string
  address: string
  /** an id; older groups may have it in words, like the category */
  industry: number | string
  category: number | string
  /** joined by "," */
  tags: string
  /** 1: listed in the public directory */
  isExpose: number
  float_icon: GroupFloatIcon
  /** links to the group's courses open for 1 its members, 2 everybody */
  course_share_access: number
  /** messages a day of an ordinary member, 0 for no limit */
  normal_user_post_limit: number | string
  mute_schedule_enabled: number
  /** minutes after midnight */
  mute_schedule_start: number
  mute_schedule_end: number
}

/** Reply of "group/save" when the form for a new or an existing group opens. */
export interface GroupSettingsReply {
  title: string
  /** of a new group, empty when it costs nothing */
  pricetext: string
  confirmtext: string
  /** a link, empty for none */
  agreement: string
  /** 1: joining may cost something */
  joinfee: number
  /** a new group needs the member's position */
  getpos: boolean
  /** for a new group only the id 0 */
  group: Partial<Omit<GroupSettings, 'tags' | 'float_icon'>> & {
    id: number
    tags?: string | string[]
    uid?: number
    expose_time?: string
    refresh_time?: string
    top_time?: number
    /** as it is stored, see `normalizeFloatIcon` */
    float_icon?: Partial<GroupFloatIcon>
  }
  /** addresses of the pictures */
  groupPic?: string
  description_img?: string
  /** the member's flow tickets */
  credit1?: number
  /** exposure is paid for and can be switched on */
  buy_expose?: boolean
  /** flow tickets for a day of exposure, a refresh, a day at the top */
  exposecredit1?: number
  refreshcredit1?: number
  topcredit1?: number
  /** free refreshes that are left today */
  refresh_limit?: number
  userInfo?: { is_vip: boolean, free_refresh_times: number }
}
