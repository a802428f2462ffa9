/** The `data` of "rewardad/getConfig". Servers send other forms, too, see `readConfig`. */
export interface RewardAdConfig {
  task_page_title: string
  daily_task_count: number
  /** names and texts of the sample messages in the feed */
  chat_names: string[]
  chat_contents: string[]
  /** seconds between two batches; 0 for a random short pause, -1 to stop after three batches */
  scroll_interval: number
  /** advert units, used in turn: for adverts in the feed, and for rewarded videos */
  waterfall_adpids: string[]
  reward_adpids: string[]
  float_link_url: string
  float_link_name: string
  stay_reward_allow_platforms: string[]
  stay_reward_can_claim: number
  /** seconds that a member has to stay for a reward, 0 for no reward */
  page_stay_reward_seconds: number
  /** 1: the advert service reports watched videos to the server; otherwise the app does */
  settlement_correlation_supported: number
  /** 1: shows a debug button that settles without a video */
  complete_debug: number
  /** range of points for a video */
  virtual_contribution_min: number
  virtual_contribution_max: number
}

/** Reply of "rewardad/getUserData". */
export interface RewardUserData {
  personal_contribution: number
  team_contribution: number
  /** tasks are videos: their number for each day, and today's */
  task_total: number
  task_completed: number
  task_remaining: number
}

/** Result of a settled video. */
export interface RewardAdSettleResult {
  current_personal_contribution: number
  current_team_contribution: number
  /** videos watched today */
  completed_count: number
  personal_value: number
  /** points for the member who invited this one */
  team_value: number
  callback_value: number
}

/** Result of a reward for staying on the page. */
export interface StayRewardResult {
  current_personal_contribution: number
  current_team_contribution: number
  personal_value: number
}

/** Reply of "rewardad/getPublicExposureContact". */
export interface PublicExposure {
  has_contact: number
  contact?: { uid: number, avatar: string, nickname: string, desc: string }
  order_id?: number
  pool_member_id?: number
}
