import type { GroupFloatIcon } from './floatIcon'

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
  /** 1: who is invited is in at once */
  auto_invite_join: number
  /** latitude and longitude joined by "," */
  position: string
  welcome: string
  /** minutes in which one welcome serves all newcomers */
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
  /** 1: stands in the public directory */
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

/** Reply of "group/save" to who wants to change a group, or to make one. */
export interface GroupSettingsReply {
  title: string
  /** of a new group, empty when it costs nothing */
  pricetext: string
  confirmtext: string
  /** a link, empty for none */
  agreement: string
  /** 1: joining may cost something */
  joinfee: number
  /** a new group wants to know where it is */
  getpos: boolean
  /** with the id 0 alone before there is one */
  group: { id: number, uid?: number, expose_time?: string, refresh_time?: string, top_time?: number } & Partial<GroupSettings>
  /** addresses of the pictures */
  groupPic?: string
  description_img?: string
  /** the member's flow tickets */
  credit1?: number
  /** exposure is paid for, and can be switched on again */
  buy_expose?: boolean
  /** flow tickets for a day of exposure, a refresh, a day at the top */
  exposecredit1?: number
  refreshcredit1?: number
  topcredit1?: number
  /** free refreshes that are left today */
  refresh_limit?: number
  userInfo?: { is_vip: boolean, free_refresh_times: number }
}
