import { core } from '@/core'
import type { VideoEnd } from '@/platform/adverts'
import { newId } from '@/platform/newId'
import type { RewardAdSettleResult } from './adv.dto'
import { postRewardAd, refusalText } from './api'
import { buildSettlementCallbackValue } from './callbackValue'
import type { AdConfig } from './config'
import { logAdReturns } from './log'
import type { Figures } from './useFigures'

/** Settles videos that the app reports to the server, which replies with the points. */
export function useClientSettlement(config: () => AdConfig, { applySettlement, awaitVideo, loadUserData }: Figures) {
  return async function settleRewardAdFromClient(adpid: string, detail: VideoEnd) {
    const { virtual_contribution_min, virtual_contribution_max } = config()
    const callback_value = buildSettlementCallbackValue(detail, virtual_contribution_min, virtual_contribution_max)
    const data = { callback_value, adpid, raw_detail: JSON.stringify(detail) }
    console.info('[rewardad] complete payload =', { callback_value, adpid })
    const answer = await postRewardAd<RewardAdSettleResult>('complete', data, { requestid: newId(), context: { callback_value, adpid } })
    if (!answer) {
      // The server may have counted the video, and would count a second report as another one.
      core.toast('结算请求失败，请稍后重试')
      void loadUserData()
      return
    }
    const { payload, refusal } = answer
    if (refusal) {
      core.toast(refusalText(refusal, '结算失败，请稍后重试'))
      // The server may still be waiting for the advert service.
      void awaitVideo()
      return
    }
    applySettlement(payload)
    logAdReturns('complete', payload)
    core.toast(payload.personal_value && payload.personal_value > 0 ? `观看完成，贡献值 +${payload.personal_value}` : '观看完成')
  }
}
