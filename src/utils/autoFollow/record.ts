import type { ServerReply } from '@/core/record'

/** The reply of "follow/autoFollowPreview", in flow tickets. */
export interface AutoFollowPreview extends ServerReply {
  cost_per_user?: number | string
  balance?: number | string | null
}

/** What came of one batch. */
export interface FollowedBatch {
  /** members who are newly followed */
  success_count?: number | string
  /** flow tickets taken for them */
  charged?: number | string
  followed?: { uid: number | string, follow_status: number | string }[]
}
