export interface AccountUser {
  uid: number
  nickname: string
  /** the account number that members show each other */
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
  /** opened by a tap, unless empty */
  url: string
  /** a style class for the value */
  extra: string
}

export interface CrowdCategory {
  id: number
  name: string
}

/** What the server keeps about the member. */
export interface AccountProfile {
  title: string
  userinfo: AccountUser
  /** picture with the member's own code; empty without a QR card */
  qrcode: string
  /** label of the account number; "ID" shows the uid, which never changes */
  userid: string
  /** the page where account numbers are changed, if that isn't done here */
  cutenumber: string
  profiles: ExtraRow[]
  /** A new mobile number needs a code. */
  verifycode: boolean
  /** Member groups can be bought. */
  creditswitch: boolean
  /** 0 for none */
  crowd_category_id: number
  crowd_category_name: string
  crowd_categories: CrowdCategory[]
}

/** One of the member's own fields, as the server calls it when it is saved; of the avatar it takes the stored path. */
export type AccountField = Exclude<keyof AccountUser, 'uid' | 'group'> | 'crowd_category_id'
