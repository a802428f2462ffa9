import { parseRecord } from '@/shared/values'
import type { RewardAdSettleResult } from './adv.dto'
import { type AdConfig, PLATFORM } from './config'

/** Logs the settings that administrators need to find out why adverts or rewards are missing. */
export function logConfig({ waterfallAdpids, rewardAdpids, wxappWaterfallAdpids, wxappRewardAdpids, float_link_name, ...config }: AdConfig) {
  const { stay_reward_allow_platforms, stay_reward_platform, stay_reward_can_claim, settlement_correlation_supported, complete_debug } = config
  console.info('[rewardad] config adpids', {
    waterfallAdpids,
    rewardAdpids,
    wxappWaterfallAdpids,
    wxappRewardAdpids,
    float_link_name,
    stay_reward_allow_platforms,
    stay_reward_platform: stay_reward_platform || PLATFORM,
    stay_reward_can_claim,
    settlement_correlation_supported,
    complete_debug,
  })
}

/** Logs the details of a settled video. */
export function logAdReturns(label: 'complete' | 'debugComplete', payload: Partial<RewardAdSettleResult> & Record<string, unknown>) {
  const { adv_value, callback_value, adpid, personal_value, team_value, team_upstream_value, ad_alliance_raw_detail: detail } = payload
  // `extra` may hold the token that settles a video, so it must not be logged.
  const raw = parseRecord(detail)
  const ad_alliance_raw_detail = raw ? { ...raw, extra: undefined } : detail
  console.info(`[rewardad] 广告联盟返回值（${label}）`, { adv_value, callback_value, adpid, personal_value, team_value, team_upstream_value, ad_alliance_raw_detail })
}
