import { toInteger } from '@/core/values'

/** The viewer's task with one advertiser. */
export interface AddRewardOrder {
  /** 0 claimed, 1 waits for the review, 2 rewarded, 3 to be uploaded again, 4 closed */
  status: number
  reward?: number
  reward_text?: string
  screenshot?: string
  screenshot2?: string
  reject_reason?: string
}

/** What the server offers for making friends with an advertiser in WeChat. */
export interface AddRewardState {
  enabled: boolean
  is_advertiser: boolean
  can_claim: boolean
  daily_exhausted: boolean
  daily_limit: number
  daily_used: number
  /** how much the task brings, as shown */
  amount: string
  examples: string[]
  /** how many screenshots prove it */
  proofs: 1 | 2
  order?: AddRewardOrder
}

const isText = (value: unknown): value is string => typeof value === 'string' && value !== ''

export function readReward(reply: Record<string, unknown>): AddRewardState {
  const { my_order, example_img, example_imgs } = reply
  const order = typeof my_order === 'object' && my_order !== null ? my_order as AddRewardOrder : undefined
  const offered = Number(order?.reward) > 0 ? order! : reply
  return {
    enabled: Boolean(reply.enabled),
    is_advertiser: Boolean(reply.is_advertiser),
    can_claim: Boolean(reply.can_claim),
    daily_exhausted: Boolean(reply.daily_exhausted),
    daily_limit: toInteger(reply.daily_limit),
    daily_used: toInteger(reply.daily_used),
    amount: String(offered.reward_text || offered.reward || 0),
    examples: (Array.isArray(example_imgs) ? example_imgs : [example_img]).filter(isText),
    proofs: toInteger(reply.screenshot_required) >= 2 ? 2 : 1,
    order: order && { ...order, status: toInteger(order.status) },
  }
}

export function isOffered({ order, enabled, is_advertiser, can_claim }: AddRewardState): boolean {
  return (order !== undefined && order.status !== 4) || (enabled && is_advertiser && can_claim)
}
