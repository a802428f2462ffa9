import type { ServerReply } from '@/core/reply.dto'

/** The reply of "follow/autoFollowPreview", in flow tickets. */
export interface AutoFollowPreview extends ServerReply {
  cost_per_user?: number
  balance?: number
}

/** The result of one batch. */
export interface FollowedBatch {
  /** number of members whom the batch followed */
  success_count: number
  /** price in flow tickets */
  charged: number
  followed?: { uid: number, follow_status: number }[]
}
