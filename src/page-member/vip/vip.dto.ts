/** A member group and its rights. */
export interface VipGroup {
  groupid: number
  title: string
  /** yuan for each period, 0 for free */
  price: number
  /** the period, a position in `periods` */
  paytype: number
  /** points required for the group, if groups aren't sold */
  credit: number
  /** the price in points */
  credit1LevelUp?: number
  /** 0 forbids adding friends */
  makefriend?: number
  /** the most friends, 0 for no limit; with `daily` for each day */
  friends: number
  daily: boolean
  /** the most own chat groups, and the most members in each; 0 for no limit */
  maxcreate: number
  members: number
  /** the most chat groups to join */
  maxjoin: number
  /** the most moments on the square */
  squareLimit?: number
  /** 0 shows all adverts */
  hideadvs: number
  dailyRefreshLimit: number
  dailyMassSendingLimit: number
  moreInterestsText: string
}

export interface VipPageData {
  title: string
  /** the site's name for points */
  creditname?: string
  /** 0 if groups are sold, above 0 if they are reached with points */
  group_level: number
  groups?: Record<string, VipGroup>
  mygroup?: Pick<VipGroup, 'groupid' | 'title'> & Partial<VipGroup>
  mycredit: number
  expiredate: string
  upgradetext: string
  vipexpire: number
  isexpired: boolean
  /** Buying another group ends the present one, so the member has to confirm. */
  upgradetip: boolean
  /** Balance can be exchanged for points. */
  exchange: boolean
  /** Shows the rights for chat groups. */
  groupState: boolean
  /** shows three cards in each row instead of a scrolling row */
  warpstyle: boolean
  serviceAgreement: string
}
