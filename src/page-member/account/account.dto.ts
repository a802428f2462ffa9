export interface AccountUser {
  uid: number
  nickname: string
  /** the account number that members see */
  userid: string
  avatar: string
  group?: { title: string }
  mobile: string
  /** a position in `genders` */
  gender: number
  email: string
  bio: string
  resideprovince: string
  residecity: string
  residedist: string
}

export interface ExtraRow {
  title: string
  value?: string
  /** opened by a tap; empty if there is nothing to open */
  url: string
  /** a style class for the value */
  extra: string
}

export interface CrowdCategory {
  id: number
  name: string
}

/** The member's own account data. */
export interface AccountProfile {
  title: string
  userinfo: AccountUser
  /** address of the member's QR code; empty if there is none */
  qrcode: string
  /** label of the account number; "ID" shows the uid, which never changes */
  userid: string
  /** the page to change the account number; empty if it is changed here */
  cutenumber: string
  profiles: ExtraRow[]
  /** Changing the mobile number requires a verification code. */
  verifycode: boolean
  /** Members can buy a higher level. */
  creditswitch: boolean
  /** 0 for none */
  crowd_category_id: number
  crowd_category_name: string
  crowd_categories: CrowdCategory[]
}

/** The name under which a field is saved. For the avatar, the value is the stored path. */
export type AccountField = Exclude<keyof AccountUser, 'uid' | 'group'> | 'crowd_category_id'
