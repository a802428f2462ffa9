/** Contribution points for a video that the member watched, or that somebody they invited watched. */
export interface ContributionDetailRow {
  id?: number
  value_num: number
  create_time: string
  /** 1 if settled */
  is_check: number
  settle_time: string
  /** personal: the reason, or the number of the video that day */
  detail_text?: string
  day_ad_index?: number
  /** team: who watched the video, and its number that day */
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
