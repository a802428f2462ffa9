import { toInteger } from '@/shared/values'

export interface FollowCounts {
  moments_count: number
  following_count: number
  fans_count: number
  /** fans across the whole network */
  global_fans_count: number
  activity_score: number
  behavior_activity_score: number
  /** new fans since the member has last opened the list */
  fans_growth: number
}

type Given = Partial<Record<keyof FollowCounts, unknown>>

/** The server counts some figures with a delay and sends 0 until then, so keep the previous value. */
export function normalizeFollowCounts(reply: Given = {}, previous: Given = {}): FollowCounts {
  const kept = (key: keyof FollowCounts) => toInteger(reply[key]) || toInteger(previous[key])
  const score = [reply, previous].map(record => Number.parseFloat(String(record.behavior_activity_score))).find(score => score >= 0)
  return {
    moments_count: kept('moments_count'),
    following_count: toInteger(reply.following_count),
    fans_count: toInteger(reply.fans_count),
    global_fans_count: kept('global_fans_count'),
    activity_score: kept('activity_score'),
    behavior_activity_score: score ?? 0,
    fans_growth: toInteger(reply.fans_growth),
  }
}

export function activityDisplay({ activity_score, behavior_activity_score }: FollowCounts): string {
  const hundredths = [activity_score, behavior_activity_score].map(score => Math.round(Number((score * 100).toFixed(6))) || 0)
  return (hundredths.reduce((sum, score) => sum + score) / 100).toFixed(2)
}

export const fansGrowthBadge = ({ fans_growth }: FollowCounts) => fans_growth > 0 ? `+${Math.min(99, fans_growth)}` : ''
