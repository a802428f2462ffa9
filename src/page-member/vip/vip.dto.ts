/** One group of members and what it may do. */
export interface VipGroup {
  groupid: number
  title: string
  /** yuan for each period, 0 for free */
  price: number
  /** the period, a position in `periods` */
  paytype: number
  /** points that reach the group where groups aren't sold */
  credit: number
  /** the price in points */
  credit1LevelUp?: number
  /** 0 forbids adding friends */
  makefriend: number
  /** how many, 0 for any number; with `daily` each day */
  friends: number
  daily: boolean
  /** own chat groups, and the members of each: 0 for any number */
  maxcreate: number
  members: number
  /** chat groups to be in */
  maxjoin: number
  /** moments that may go to the square */
  squareLimit?: number
  /** 0 shows all adverts */
  hideadvs: number
  dailyRefreshLimit: number
  dailyMassSendingLimit: number
  moreInterestsText: string
}

export interface VipPageData {
  title: string
  /** what points are called */
  creditname?: string
  /** 0 where groups are sold, above 0 where points reach them */
  group_level: number
  groups?: Record<string, VipGroup>
  mygroup?: Pick<VipGroup, 'groupid' | 'title'> & Partial<VipGroup>
  mycredit: number
  expiredate: string
  upgradetext: string
  vipexpire: number
  isexpired: boolean
  /** Another group ends the present one, so ask first. */
  upgradetip: boolean
  /** Balance can be exchanged for points. */
  exchange: boolean
  /** The rights in chat groups are listed. */
  groupState: boolean
  /** three cards to a row instead of one row that scrolls */
  warpstyle: boolean
  serviceAgreement: string
}
