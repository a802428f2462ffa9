/** Points that a member has earned: by a video of the own, or by one of somebody whom the member has invited. */
export interface ContributionDetailRow {
  id?: number
  value_num: number
  create_time: string
  /** 1 once it is settled */
  is_check: number
  settle_time: string
  /** of the own: what it was for, or the number of the video that day */
  detail_text?: string
  day_ad_index?: number
  /** of the team: whose video it was, and its number that day */
  from_uid?: number
  from_nickname?: string
  task_layer?: number
  /** 1 means unlocked, anything else frozen */
  is_lock?: number
}

/** Reply of "rewardad/getDetailList". */
export interface ContributionPage {
  list: ContributionDetailRow[]
  pagesize: number
  total: number
}
