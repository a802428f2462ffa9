/** Reply of "rewardad/getConfig", in its `data`. Fields may come in other forms, see `readConfig`. */
export interface RewardAdConfig {
  task_page_title: string
  daily_task_count: number
  /** who seems to speak in the feed, and what is said */
  chat_names: string[]
  chat_contents: string[]
  /** seconds between two batches; 0 for a few by chance, -1 for three batches and no more */
  scroll_interval: number
  /** advert units, which take turns: those in the feed, and the rewarded videos */
  waterfall_adpids: string[]
  reward_adpids: string[]
  float_link_url: string
  float_link_name: string
  stay_reward_allow_platforms: string[]
  stay_reward_can_claim: number
  /** how long a member stays for a reward, 0 while there is none */
  page_stay_reward_seconds: number
  /** 1: the advert service tells the server about watched videos; otherwise the phone does */
  settlement_correlation_supported: number
  /** 1: a button settles without a video */
  complete_debug: number
  /** what a video brings */
  virtual_contribution_min: number
  virtual_contribution_max: number
}

/** Reply of "rewardad/getUserData". */
export interface RewardUserData {
  personal_contribution: number
  team_contribution: number
  /** videos a day, and today's */
  task_total: number
  task_completed: number
  task_remaining: number
}

/** What a video has brought. */
export interface RewardAdSettleResult {
  current_personal_contribution: number
  current_team_contribution: number
  /** videos today */
  completed_count: number
  personal_value: number
  /** what the one has got who invited the member */
  team_value: number
  callback_value: number
}

/** What staying has brought. */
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
