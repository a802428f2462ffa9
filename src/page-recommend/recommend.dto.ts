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
  /** a friend of the viewer; both names are in use */
  friend_status: boolean
  is_friend: boolean
  /** strangers may write */
  accept_private: boolean
  /** friendship has to be applied for */
  validation_apply: boolean
  /** The real name is verified; absent if the server doesn't tell. */
  authenticated?: boolean
}

/** A row of "recommend/list" about a task. */
export interface TaskRow {
  id: number
  /** used if there is no `id` */
  task_id: number
  /** uid of the card's owner */
  target_id: number
  /** uid of the other member */
  uid: number
  nickname: string
  avatar: string
  task_type: number
  task_type_text: string
  task_status: number
  task_status_text: string
  status_text: string
  create_time: string
  submit_time: string
  finish_time: string
  /** seconds, or a date */
  deadline_time: number | string
  countdown: string
  /** what was complained about, when and by whom */
  tousu: string
  tousutime: string
  tousu_nickname: string
  tousu_avatar: string
}

/** A row of "recommend/list" with the type "quality". */
export interface ContactRow {
  uid: number
  avatar: string
  nickname: string
  membership_label: string
  membership_type: string
  authenticated: boolean
  introduction: string
  benefits: string
  view_count: number
}

export interface RowPage<Row> {
  list: Row[]
  has_more: boolean
}

/** The number of tasks in each tab; absent if the server doesn't tell. */
export interface PlanCounts {
  source?: number
  completed?: number
  initiate?: number
  plan_title?: string
}

/** Fields that the server omits keep their value on the page. */
export interface TaskDetail {
  /** `wechat`: the task asks for adding the member on WeChat */
  userInfo?: Partial<CardView> & { wechat?: boolean }
  /** `step3_done`: the lucky bag is paid */
  taskInfo?: { task_type?: number, task_status: number, step3_done: boolean }
}

/** The task after a complaint. */
export interface Complaint {
  task_status?: number
  tousu?: string
  tousutime?: string
}

/** The conditions for joining the plan. */
export interface PlanConfig {
  card_points: number
  /** absent where the server doesn't tell */
  user_points?: number
  points_name: string
  allow_card_pool: boolean
  in_card_pool: boolean
  authenticated: boolean
  /** true if absent */
  cardpool_require_realname?: boolean
  join_agreement_name: string
  join_agreement_url: string
  /** plain text or HTML */
  join_rule_desc: string
  /** pictures; see plan/pictures.ts */
  plan_advs?: unknown
  member_upgrade_required: boolean
  current_group_title: string
  cardpool_level_hint: string
  cardpool_auto_grant: boolean
}
