import type { MerchantCard } from './merchant/merchant.dto'

/** How the viewer stands to the member whose card it is. */
export interface MemberRelation {
  friend: {
    /** above 0 when the viewer has a record of the member */
    id: number
    fuid: number
    /** 1 friends; 0 with an id: blocked by the viewer */
    status: number
    /** 1 while the private chat arrives without a sound */
    muted: number
    /** the viewer's own name for the member */
    remark: string
  }
  /** the member's request to the viewer; `apply` is above 0 while it waits */
  tofriend: { apply: number, note: string }
  /** the group that the card was opened from; a protective one keeps strangers apart */
  group: { id: number, ismanager: boolean, protective?: boolean }
}

export interface MemberPerson {
  uid: number
  /** the account number that members show each other */
  userid: string
  nickname: string
  avatar: string
  /** 0 not given, 1 male, 2 female */
  gender: number
  /** 1 for a provider */
  is_s?: number
  provider_trade_visible?: boolean
  /** manages the group that the card was opened from */
  ismanager?: boolean
  /** the WeChat account */
  msn?: string
  moments_count?: number
  following_count?: number
  fans_count?: number
  creditScore?: number
  interaction_total_count?: number
  interaction_peer_count?: number
  /** in percent, or "--" */
  interactionRate?: string
  /** joined by "," */
  occupation_tags?: string
  brand_link?: { name: string, url: string } | null
  /** "opened" with a shop */
  shopStatus?: string
  wechat_qrcode?: string
  is_following?: boolean
  is_fan?: boolean
  is_mutual?: boolean
  friend_label_summary?: string
  bio?: string
  groupid?: number
  status?: number
}

/** What the server offers the viewer to do. */
export interface MemberActions {
  sendmsg: boolean
  makefriend: boolean
  moments: boolean
  shielding: boolean
  transfer: boolean
  report: boolean
}

export interface FactRow {
  title: string
  value?: string
  /** a style class of the row */
  extra?: string
}

/** A member as the viewer sees them. */
export interface MemberProfile extends MemberRelation {
  title: string
  /** label of the account number: "ID" shows the uid, an empty one nothing */
  userid: string
  member: MemberPerson
  actions: MemberActions
  /** rows that the server adds */
  navs: { title: string, url: string, extra?: string }[]
  profiles: FactRow[]
  details: FactRow[]
  /** 1: whoever wants to be friends has to ask */
  validation_apply: number
  /** recent pictures of the member's moments */
  albums: string[]
  shareinfo: { title: string, cover: string, url: string, desc: string }
  /** only of a shop */
  merchant?: MerchantCard
}
