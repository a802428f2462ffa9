/** A page of a list. */
export interface RowsPage<Row> {
  items: Row[]
  total: number
}

export interface Resume {
  resume_basic: string
  resume_experience: string
  resume_teaching: string
  resume_philosophy: string
}

export interface OperatorGrade {
  name: string
  cardpool_reward_yuan: number
  /** 1: in lucky-bag points, else in yuan */
  reward_type: number
}

/** An operator: a certified member who supports other members. */
export interface OperatorProfile extends Partial<Resume> {
  operator_uid: number
  nickname: string
  avatar: string
  grade_name?: string
  rating_avg?: number
  served_count?: number
  /** percent */
  complaint_rate_7d?: number
  cert_no?: string
  intro?: string
  /** one of `applyStates` */
  apply_status?: number
  is_full?: boolean
  velmora_id?: string
}

/** The viewer's own operator record. For other members it only contains the state of their application. */
export interface OperatorCentre extends Partial<OperatorProfile> {
  is_operator: boolean
  apply_status: number
  real_name?: string
  /** seconds */
  audit_at?: number
  recent_critical_7d?: number
  active_users?: number[]
  service_rules_url?: string
  fudai_exchange_enabled?: boolean
  grade?: OperatorGrade | null
}

export interface OperatorBinding {
  id: number
  /** one of `bindingStates` */
  status: number
  unbind_reason: string
}

/** The terms for a member to leave their operator, which is possible once. */
export interface UnbindPolicy {
  enabled: boolean
  /** lucky-bag points */
  fee: number
  used_chance: boolean
  balance: number
  can_unbind: boolean
  code: string
  message: string
}

/** Payload of "operator.bound". */
export interface BoundOperatorReply {
  has_binding: boolean
  binding: OperatorBinding | null
  operator: OperatorProfile | null
  meta?: { service_rules_url?: string, user_unbind?: UnbindPolicy }
}

export interface ApplicationState {
  realname_passed: boolean
  current_status: number
  can_apply: boolean
  reject_reason: string
  exam_notice: string
}

export interface Complaint {
  id: number
  category: string
  severity: string
  status: number | string
  note: string
  /** seconds */
  created_at: number
  admin_remark: string
}

export interface BillItem {
  id: number
  action: string
  /** negative for a clawback */
  amount_yuan: number
  reward_type: number
  status: number | string
  created_at: number
  range?: string
  counterparty_nickname?: string
  counterparty_avatar?: string
  operator_uid?: number
}

export interface ServedUser {
  binding_id: number
  user_uid: number
  nickname: string
  avatar: string
  member_level_title: string
  in_card_pool: boolean
  is_advertiser: boolean
  task_completed_count: number
  task_pending_count: number
  bind_at_text: string
  fudai_received: number
}

export interface FoundUser {
  uid: number
  nickname: string
  avatar: string
  member_level_title: string
  velmora_id: string
}

type Person = Pick<FoundUser, 'uid' | 'nickname' | 'avatar'>

export interface LookupReply {
  found: boolean
  user?: Person & {
    member_level_title: string
    in_card_pool: boolean
    task_pending_count: number
    task_completed_count: number
    invite_count: number
    team_total: number
    wechat_no: string
    mobile: string
  }
  referrer?: Person & { member_level_title: string } | null
  operator?: Person | null
}

export interface ExchangeInfo {
  enabled: boolean
  is_operator: boolean
  /** yuan for one point */
  ratio: number
  /** percent */
  fee_rate: number
  daily_remaining: number
  unlimited: boolean
  balance: number
  min_fudai: number
  asset_name: string
}
