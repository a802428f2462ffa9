/** Whether the member may use the distribution centre. */
export interface DistributionAccess {
  title: string
  /** the member is a distributor */
  iscommission: boolean
  /** the member may apply to become one */
  canapply: boolean
}

export interface Mentor {
  uid: number
  nickname: string
  avatar: string
}

/** Reply of "commission". Amounts are in yuan, as the server formats them. */
export interface CommissionHome extends DistributionAccess {
  commission: { id: number, name: string }
  statistics: {
    invites: number | string
    total: number | string
    /** may be withdrawn */
    commission: number | string
    /** has been withdrawn */
    withdraw: number | string
  }
  /** hidden when it is 0 */
  invitaCode: number
  invites: { uid: number, avatar: string, nickname: string, in_cardpool: boolean, is_advertiser: boolean, regtime: string }[]
  agenter: Mentor
  /** labels that the site has renamed */
  texts?: Record<string, string>
  minCommission?: number
}

/** The data of an application to become a distributor or an area agent. */
export interface ApplicationProfile {
  realname?: string
  mobile?: string
  province?: string
  city?: string
  district?: string
  /** 1 province, 2 city, 3 district; 0 not chosen */
  agent_level?: number
}

/** Reply of the three application routes. */
export interface ApplicationReply {
  title: string
  userinfo: ApplicationProfile
  /** the latest application; `id` is 0 when there is none */
  applyinfo: ApplicationProfile & {
    id: number
    /** 0 in review, 1 approved, 2 refused */
    status: number | string
    remark: string
    profile?: ApplicationProfile
  }
}

export interface SubordinateRow {
  uid: number
  avatar: string
  nickname: string
  groupname: string
  downlineCount: number
  monthNewCount: number
  /** yuan */
  downlineAmount: number | string
}

/** Reply of "teamcommission". */
export interface TeamOverview extends DistributionAccess {
  userinfo: { uid: number, avatar: string, nickname: string, teamLevelName: string }
  allSubCount: number
  monthNewSubCount: number
  credit1Total: number | string
  downlineAmountTotal: number | string
  withdrawableCommission: number | string
  subordinates: SubordinateRow[]
}

/** Reply of "areacommission". */
export interface AreaOverview {
  title: string
  usertitle: string
  city: string
  totalUsers: number
  activeToday: number
  monthNewUsers: number
  commissionTotal: number | string
  groupTotal: number
  groupMonthNew: number
  credit1Total: number | string
  subordinates: SubordinateRow[]
}

export interface InviteRow {
  uid: number
  avatar: string
  nickname: string
  realname_verified: boolean
  in_cardpool: boolean
  cardpool_uncompleted: number
  is_advertiser: boolean
  advertiser_amount: string
  member_level_title: string
  last_login: string
  regtime: string
}

/** Reply of "commission/teams". */
export interface InvitePage {
  title: string
  /** the listed level, starting at 1 */
  view: number
  levels: number
  total: number
  follow_fans_count: number
  invites: InviteRow[]
}

export interface FansPage {
  fans: { uid: number, avatar: string, nickname: string, regtime: string }[]
  page: number
  loadmore: boolean
}

export interface CommissionOrder {
  tid: string
  /** yuan, or flow tickets in view 1 */
  amount: number | string
  createtime: string
  setting: { title: string, cover: string, redirect: string }
  /** `id` is 0 until the commission has been booked */
  commissionlog: { id: number, remark: string, commission: number | string }
  summary: string
  commission: number | string
}

/** Reply of the three order routes. */
export interface CommissionOrderPage {
  title: string
  /** 0 in yuan, 1 in flow tickets */
  view: number
  orders: CommissionOrder[]
}

export interface CommissionLogEntry {
  id?: number
  remark?: string
  /** with its sign: negative for expenses */
  num?: number | string
  datetime?: string
  createtime?: string
  summary?: string
  level?: string
  commission?: number | string
}

export interface CommissionLogPage {
  title: string
  logs: CommissionLogEntry[]
}

export interface PromotionPoster {
  title: string
  qrcode: string
  inviteurl: string
  /** 2: shares are reported to the server */
  force: number
  shareinfo?: { title: string, desc: string, cover: string, url: string }
  /** why there is no poster */
  reason?: string
  message?: string
}
