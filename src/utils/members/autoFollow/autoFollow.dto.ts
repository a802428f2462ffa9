import type { ServerReply } from '@/core/reply.dto'

/** The reply of "follow/autoFollowPreview", in flow tickets. */
export interface AutoFollowPreview extends ServerReply {
  cost_per_user?: number
  balance?: number
}

/** What came of one batch. */
export interface FollowedBatch {
  /** members who are newly followed */
  success_count: number
  /** flow tickets taken for them */
  charged: number
  followed?: { uid: number, follow_status: number }[]
}
