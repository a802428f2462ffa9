/** The member's task with one advertiser. */
export interface AddRewardOrder {
  /** 0 claimed, 1 under review, 2 rewarded, 3 rejected and to be uploaded again, 4 closed */
  status: number
  reward?: number
  reward_text?: string
  screenshot?: string
  screenshot2?: string
  reject_reason?: string
}

/** The reward for adding an advertiser on WeChat. */
export interface AddRewardState {
  enabled: boolean
  is_advertiser: boolean
  can_claim: boolean
  daily_exhausted: boolean
  daily_limit: number
  daily_used: number
  /** the reward as shown */
  amount: string
  examples: string[]
  /** number of screenshots required as a proof */
  proofs: 1 | 2
  order?: AddRewardOrder
}

/** Payload of "advertiser.addRewardState". */
export interface OfferedReward extends Pick<AddRewardState, 'enabled' | 'is_advertiser' | 'can_claim' | 'daily_exhausted' | 'daily_limit' | 'daily_used'> {
  reward: number
  reward_text?: string
  /** one address, or several */
  example_img?: string
  example_imgs?: string[]
  screenshot_required: number
  my_order?: AddRewardOrder
}

export function readReward({ my_order: order, reward, reward_text, example_img, example_imgs, screenshot_required, ...state }: OfferedReward): AddRewardState {
  const offered = order?.reward ? order : { reward, reward_text }
  return {
    ...state,
    amount: offered.reward_text || String(offered.reward),
    examples: (example_imgs ?? [example_img]).flatMap(address => address || []),
    proofs: screenshot_required >= 2 ? 2 : 1,
    order,
  }
}

export function isOffered({ order, enabled, is_advertiser, can_claim }: AddRewardState): boolean {
  return (order !== undefined && order.status !== 4) || (enabled && is_advertiser && can_claim)
}
