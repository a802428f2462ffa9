import { parseRecord } from '@/core/values'
import type { RewardAdSettleResult } from './record'

/** What only the log shows of a settled video. */
export function logAdReturns(label: 'complete' | 'debugComplete', payload: Partial<RewardAdSettleResult> & Record<string, unknown>) {
  const { adv_value, callback_value, adpid, personal_value, team_value, team_upstream_value, ad_alliance_raw_detail: detail } = payload
  // What the phone gave the advert service may settle a video, and is nobody else's to read.
  const raw = parseRecord(detail)
  const ad_alliance_raw_detail = raw ? { ...raw, extra: undefined } : detail
  console.info(`[rewardad] 广告联盟返回值（${label}）`, { adv_value, callback_value, adpid, personal_value, team_value, team_upstream_value, ad_alliance_raw_detail })
}
