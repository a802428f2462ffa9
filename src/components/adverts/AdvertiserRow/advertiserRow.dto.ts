/** A member who pays to be shown to others. */
export interface AdvertiserCard {
  uid: number
  avatar?: string
  nickname?: string
  introduction?: string
  /** becoming friends is rewarded */
  add_reward?: boolean
  /** address of a picture */
  wechat_qrcode?: string
  /** the place in the card pool that is advertised */
  pool_member_id?: number
}

/** Reply of an advert slot that shows advertisers. */
export interface AdvertiserSlot {
  /** the slot is shown to this member */
  visible: boolean
  card?: AdvertiserCard
}
