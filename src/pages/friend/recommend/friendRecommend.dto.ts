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

/** The daily quota for selecting all friends at once. */
export interface SelectAllQuota {
  remaining: number
  used: number
  max: number
}

/** A page of "friend/recommend_candidates". The data about the group is part of the first page only. */
export interface InviteCandidatesReply {
  total: number
  /** signature of the current list */
  sig: string
  /** the cached list on the phone is up to date */
  sig_match?: boolean
  list: InviteCandidate[]
  title?: string
  labels?: FriendLabelChoice[]
  /** label ids by uid */
  friend_labels_map?: Record<string, number[]>
  select_all_quota?: SelectAllQuota
  in_group_fuids?: number[]
}

/** Reply of "friend/recommend_preview": the effects of adding friends to the group without their confirmation. */
export interface JoiningPreview {
  /** codes of the reasons why it isn't possible */
  blockers: string[]
  /** flow tickets, like the next two fields */
  required?: number
  /** absent if it hasn't changed */
  balance?: number
  total_cost: number
  preview: {
    paid_force_join: number[]
    free_auto_join: number[]
    skipped: { in_group: number[], blocked: number[] }
  }
}

/**
 * The summary of a finished job: success, free, paid, in group, blocked, self, duplicate, failed, cost, milliseconds,
 * balance.
 */
export type JoiningSummary = Record<'s' | 'fr' | 'p' | 'ig' | 'bl' | 'sf' | 'du' | 'fa' | 'c' | 'ms' | 'b', number>

/** The result of a job that the server has finished at once, or the reasons why it didn't start. */
export interface JoiningResult {
  success_uids: number[]
  paid_force_join_uids: number[]
  free_auto_join_uids: number[]
  duplicate_uids: number[]
  failed_no_charge_uids: number[]
  refunded_uids: number[]
  skipped: Record<'in_group' | 'blocked' | 'self' | 'fail', number[]>
  /** flow tickets, like the next two fields */
  cost_consumed: number
  cost_refunded: number
  balance_after: number
  elapsed_ms: number
  /** codes of the reasons why it wasn't possible */
  blockers: string[]
  required?: number
  balance?: number
}

/** Reply of "friend/recommend" when friends are added without their confirmation. */
export interface JoiningReply extends ServerReply {
  /** the server continues in the background; `batch_key` identifies the job */
  async?: boolean
  batch_key?: string
  meta?: JoiningResult
}
