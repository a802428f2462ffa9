/** Somebody who pays to be met. */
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

/** What an advert slot for such cards answers. */
export interface AdvertiserSlot {
  /** the slot serves this viewer */
  visible: boolean
  card?: AdvertiserCard
}
