import type { MerchantCard } from './merchant/merchant.dto'

/** The relation between the viewer and the member on the card. */
export interface MemberRelation {
  friend: {
    /** above 0 if the viewer has a contact record of the member */
    id: number
    fuid: number
    /** 1 friends; 0 with an id: blocked by the viewer */
    status: number
    /** 1 if the private chat is muted */
    muted: number
    /** the viewer's own name for the member */
    remark: string
  }
  /** the member's friend request to the viewer; `apply` is above 0 while it is unanswered */
  tofriend: { apply: number, note: string }
  /** the group from which the card was opened; a protective group hides its members from strangers */
  group: { id: number, ismanager: boolean, protective?: boolean }
}

export interface MemberPerson {
  uid: number
  /** the account number that members see */
  userid: string
  nickname: string
  avatar: string
  /** 0 not given, 1 male, 2 female */
  gender: number
  /** 1 for a provider */
  is_s?: number
  provider_trade_visible?: boolean
  /** The member manages the group from which the card was opened. */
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
  /** "opened" if the member has a shop */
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

/** Actions that the server allows the viewer. */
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
  /** label of the account number; "ID" shows the uid, an empty label hides it */
  userid: string
  member: MemberPerson
  actions: MemberActions
  /** rows that the server adds */
  navs: { title: string, url: string, extra?: string }[]
  profiles: FactRow[]
  details: FactRow[]
  /** 1: new friends have to apply first */
  validation_apply: number
  /** recent pictures of the member's moments */
  albums: string[]
  shareinfo: { title: string, cover: string, url: string, desc: string }
  /** only on the card of a shop */
  merchant?: MerchantCard
}
