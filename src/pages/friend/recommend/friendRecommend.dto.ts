import type { ServerReply } from '@/core/reply.dto'

/** A friend who can be invited into the group. */
export interface InviteCandidate {
  fuid: number
  letter: string
  remark: string
  nickname: string
  avatar: string
}

export interface FriendLabelChoice {
  id: number
  name: string
  member_count: number
}

/** How often all friends may be chosen at once today. */
export interface SelectAllQuota {
  remaining: number
  used: number
  max: number
}

/** A page of "friend/recommend_candidates"; what concerns the group comes with the first one. */
export interface InviteCandidatesReply {
  total: number
  /** stands for the whole list as it is now */
  sig: string
  /** the phone's copy is still right */
  sig_match?: boolean
  list: InviteCandidate[]
  title?: string
  labels?: FriendLabelChoice[]
  /** label ids by uid */
  friend_labels_map?: Record<string, number[]>
  select_all_quota?: SelectAllQuota
  in_group_fuids?: number[]
}

/** Reply of "friend/recommend_preview": what it would mean to bring friends in at once. */
export interface JoiningPreview {
  /** codes of what stands in the way */
  blockers: string[]
  /** flow tickets, like the next two */
  required?: number
  /** absent where it hasn't changed */
  balance?: number
  total_cost: number
  preview: {
    paid_force_join: number[]
    free_auto_join: number[]
    skipped: { in_group: number[], blocked: number[] }
  }
}

/** How a finished run went: success, free, paid, in group, blocked, self, duplicate, failed, cost, milliseconds, balance. */
export type JoiningSummary = Record<'s' | 'fr' | 'p' | 'ig' | 'bl' | 'sf' | 'du' | 'fa' | 'c' | 'ms' | 'b', number>

/** How a run went that the server has finished at once, or why there was none. */
export interface JoiningResult {
  success_uids: number[]
  paid_force_join_uids: number[]
  free_auto_join_uids: number[]
  duplicate_uids: number[]
  failed_no_charge_uids: number[]
  refunded_uids: number[]
  skipped: Record<'in_group' | 'blocked' | 'self' | 'fail', number[]>
  /** flow tickets, like the next two */
  cost_consumed: number
  cost_refunded: number
  balance_after: number
  elapsed_ms: number
  /** codes of what stood in the way */
  blockers: string[]
  required?: number
  balance?: number
}

/** Reply of "friend/recommend" to who brings friends in at once. */
export interface JoiningReply extends ServerReply {
  /** the server goes on by itself; `batch_key` asks how far it is */
  async?: boolean
  batch_key?: string
  meta?: JoiningResult
}
