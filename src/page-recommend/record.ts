/** One member's business card, as others see it. */
export interface CardView {
  uid: number
  avatar: string
  nickname: string
  level_name: string
  wechat_id: string
  /** address of the picture; empty when there is none */
  wechat_qrcode: string
  /** what newcomers are asked to write when they add the member on WeChat */
  hello_wechat: string
  bio: string
  provide_res: string
  need_res: string
  coop_mode: string
  history: string
  history_imgs: string[]
  benefits: string
  /** 1 for a friend of the viewer; both names are in use */
  friend_status: number
  is_friend: number
  /** 1: strangers may write */
  accept_private: number
  /** 1: friendship has to be applied for */
  validation_apply: number
  /** 1 once the real name is proved; absent where the server doesn't tell */
  authenticated?: number
}

/** A row of "recommend/list" about a task. Installations send numbers as texts, too, and leave out what they don't have. */
export interface TaskRow {
  id?: number | string
  /** where `id` is absent */
  task_id?: number | string
  /** whose card it is */
  target_id?: number | string
  /** whom the row is about */
  uid?: number | string
  nickname?: string
  avatar?: string
  task_type?: number | string
  task_type_text?: string
  task_status?: number | string
  task_status_text?: string
  status_text?: string
  create_time?: string
  submit_time?: string
  finish_time?: string
  /** seconds, or a date */
  deadline_time?: number | string
  countdown?: string
  /** what was complained about, when and by whom */
  tousu?: string
  tousutime?: string | number
  tousu_nickname?: string
  tousu_avatar?: string
}

/** A row of "recommend/list" with the type "quality". */
export interface ContactRow {
  uid: number
  avatar?: string
  nickname?: string
  membership_label?: string
  membership_type?: string
  authenticated?: number
  introduction?: string
  benefits?: string
  view_count?: number
}

export interface RowPage<Row> {
  list?: Row[]
  has_more?: boolean | number
}

/** How many tasks the tabs hold. */
export interface PlanCounts {
  source?: number
  completed?: number
  initiate?: number
  plan_title?: string
}

export interface TaskDetail {
  /** `wechat` is 1 when the task asks for adding the member on WeChat */
  userInfo?: Partial<CardView> & { wechat?: number }
  /** `step3_done` is 1 once the lucky bag is paid */
  taskInfo?: { task_type?: number | string | null, task_status?: number | string, step3_done?: number | string }
}

/** What came of a complaint. */
export interface Complaint {
  task_status?: number
  tousu?: string
  tousutime?: string | number
}

/** What joining the plan takes. A 0 and an absent field say the same. */
export interface PlanConfig {
  card_points?: number
  user_points?: number
  points_name?: string
  allow_card_pool?: number
  in_card_pool?: number
  authenticated?: number
  /** unless it is 0 */
  cardpool_require_realname?: number
  join_agreement_name?: string
  join_agreement_url?: string
  /** plain text or HTML */
  join_rule_desc?: string
  /** pictures; see plan/pictures.ts */
  plan_advs?: unknown
  member_upgrade_required?: number
  current_group_title?: string
  cardpool_level_hint?: string
  cardpool_auto_grant?: number
}
