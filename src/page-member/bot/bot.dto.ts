export interface BotFeatureState {
  enabled: number
  /** each feature uses some of these fields */
  config: {
    max_order_amount?: number
    hello_text?: string
    remark_word?: string
    target_gid?: number
    force_join_gid?: number
  }
}

/** Limits that the server sets for an assistant. */
interface BotLimits {
  max_order_amount?: number
  friend_remark_word_max?: number
  /** flow tickets for each friend */
  auto_force_join_cost?: number
  keyword_per_scope?: number
  keyword_max_len?: number
  reply_max_len?: number
}

/** Reply of "member.bot". */
export interface BotInfo {
  /** 0: the site has no assistants */
  enabled: number
  subscription: {
    /** 0 none, 1 active, 2 expired, 3 cancelled */
    status: number
    plan: string
    /** seconds */
    expires_at: number
    expires_in_days: number
    auto_renew: number
  }
  features: Record<string, BotFeatureState>
  /** false hides a feature */
  feature_switches: Record<string, boolean>
  /** yuan */
  pricing: { monthly: number, yearly: number, yearly_pro: number }
  ios_purchase_disabled: number
  limits: BotLimits
}

export interface KeywordRule {
  id: number
  scope: 'private' | 'group'
  keyword: string
  reply: string
  priority: number
  enabled: number
  /** groups in which the rule applies; all groups if empty */
  group_ids: number[]
}

export interface BotGroup {
  id: number
  name: string
  thumb: string
  is_founder?: number
  is_manager?: number
}
