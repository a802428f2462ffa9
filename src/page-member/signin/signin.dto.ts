/** The `data` of "signin/getPageData". */
export interface SigninPageData {
  user: { nickname: string, avatar: string, mobile: string }
  sign: {
    /** credit for signing in today and tomorrow */
    today_credit: number
    tomorrow_credit: number
    /** days in a row with a sign-in */
    continuous_days: number
    unit: string
  }
  credit_name: string
  balance: number
  ad: RewardAdSettings
  /** extra rewards for signing in on `day` days in a row */
  benefits: { day: number, text: string }[]
  rules_text: string
  auto_place_sign: AutoPlaceOffer
}

export interface RewardAdSettings {
  /** rewarded videos for each day, 0 for none */
  daily_count: number
  /** number of videos that are paid at the fixed rate `reward_per` */
  tier_total: number
  reward_per: number
  today_watched: number
  /** advert units, used in turn */
  reward_adpids: string[]
  /** flags: the limit of this device or network is reached; a verified name is required; the name is verified */
  multi_blocked: number
  require_realname: number
  realname_verified: number
  rest_remaining_seconds: number
}

/** An offer to advertise the member's card automatically each time they have earned a certain amount of credit. */
export interface AutoPlaceOffer {
  available: boolean
  signed: boolean
  /** credit that triggers a placement */
  threshold: number
  /** the most placements in a row */
  max_times: number
  /** expected number of new contacts */
  expected_contacts: number
}
