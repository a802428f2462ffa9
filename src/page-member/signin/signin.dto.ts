/** Reply of "signin/getPageData", in its `data`. */
export interface SigninPageData {
  user: { nickname: string, avatar: string, mobile: string }
  sign: {
    /** what signing in has brought today, and brings tomorrow */
    today_credit: number
    tomorrow_credit: number
    /** in a row */
    continuous_days: number
    unit: string
  }
  credit_name: string
  balance: number
  ad: RewardAdSettings
  /** extra rewards for signing in so many days in a row */
  benefits: { day: number, text: string }[]
  rules_text: string
  auto_place_sign: AutoPlaceOffer
}

export interface RewardAdSettings {
  /** videos that are paid a day, 0 while none are */
  daily_count: number
  /** The first so many videos are paid at a fixed rate. */
  tier_total: number
  reward_per: number
  today_watched: number
  /** advert units, which take turns */
  reward_adpids: string[]
  /** flags: this device or network has had its share; the name has to be proved, and is */
  multi_blocked: number
  require_realname: number
  realname_verified: number
  rest_remaining_seconds: number
}

/** A contract by which the member's card is advertised whenever so much credit has come in. */
export interface AutoPlaceOffer {
  available: boolean
  signed: boolean
  /** credit for each placement */
  threshold: number
  /** placements in a row */
  max_times: number
  /** how many people that may bring */
  expected_contacts: number
}
