/*
 * Runs a rewarded video from the tap to its settlement. A tap first picks the next advert unit in
 * rotation, then settles in one of two ways: with a token that is fetched before the video and
 * confirmed afterwards, or with a report that the app sends once the video has ended. A callback
 * settlement that is still pending goes before any new video, both on a tap and when the page is
 * shown again. Taps, test settlements and confirmations share one busy guard, and closing the page
 * aborts the signal given to the player.
 */
import { onScopeDispose } from 'vue'
import { useBusy } from '@/composables/useBusy'
import { core } from '@/core'
import { advertFailure, playVideo, prepareVideo, type VideoEnd } from '@/platform/adverts'
import { onHide, onShow } from '@/platform/pages'
import type { RewardAdSettleResult } from './adv.dto'
import { postRewardAd, refusalText } from './api'
import { buildSettlementCallbackValue } from './callbackValue'
import type { AdConfig } from './config'
import { rewardVideoErrorToast } from './errorTexts'
import { logAdReturns } from './log'
import { useCallbackSettlement } from './useCallbackSettlement'
import { useClientSettlement } from './useClientSettlement'
import type { Figures } from './useFigures'

/** Plays rewarded videos, one at a time, and settles them as the server's configuration says. */
export function useRewardVideo(config: () => AdConfig, figures: Figures) {
  const { busy: isLoading, runExclusive } = useBusy()
  const page = new AbortController()
  onScopeDispose(() => page.abort())
  const settleRewardAdFromClient = useClientSettlement(config, figures)
  const byCallback = useCallbackSettlement(figures)
  // Grows without limit; the remainder is taken at each use, so the list of units may change its
  // length in between.
  let rewardRotateIndex = 0

  const isServerCallbackSettlementEnabled = () => config().settlement_correlation_supported === 1

  /** Loads the next video in advance. */
  function preload() {
    const { rewardAdpids: units } = config()
    // Doesn't advance the rotation. A failure is ignored here because playing the unit reports its
    // own errors.
    if (units.length && !page.signal.aborted)
      prepareVideo(units[rewardRotateIndex % units.length]!).catch(() => {})
  }

  function restart() {
    rewardRotateIndex = 0
    preload()
  }

  // Returns the end of a video only if it was watched to its end. Otherwise the member has been
  // told why, unless the page is closed, and the caller gets undefined.
  async function play(adpid: string, extra: string): Promise<VideoEnd | undefined> {
    try {
      const end = await playVideo(adpid, { userId: String(core.userinfo.uid || ''), extra }, page.signal)
      // The index has already moved on: with three units, the first tap plays unit 0 and this
      // prepares unit 1.
      preload()
      if (end.isEnded)
        return end
      if (!page.signal.aborted)
        core.toast('请完整观看广告才能获得奖励')
    }
    catch (error) {
      const { errCode, errMsg } = advertFailure(error)
      console.error('[广告错误][激励视频]', { scene: 'reward-video', adpid, errCode, errMsg })
      if (!page.signal.aborted)
        core.toast(rewardVideoErrorToast(errCode, errMsg))
    }
  }

  async function watchForCallback(adpid: string) {
    // The token must exist before the video starts, because it travels with it as extra data.
    // Without one, no video is played.
    const token = await byCallback.prepare(adpid)
    if (!token)
      return
    if (await play(adpid, token))
      await byCallback.watched()
    else
      byCallback.drop()
  }

  async function watchForClient(adpid: string) {
    const end = await play(adpid, JSON.stringify({ scene: 'rewardad', adpid, ts: Date.now() }))
    if (end)
      await settleRewardAdFromClient(adpid, end)
  }

  const watchRewardAd = () => runExclusive(async () => {
    if (byCallback.isPending())
      return byCallback.confirm()
    const { rewardAdpids: units } = config()
    if (!units.length)
      return core.toast('后台未配置激励视频广告位')
    const adpid = units[rewardRotateIndex++ % units.length]!
    console.info('[rewardad] reward adpid', adpid)
    return isServerCallbackSettlementEnabled() ? watchForCallback(adpid) : watchForClient(adpid)
  })

  /** Settles without a video, for tests on sites that allow it. */
  const debugCompleteSettlement = () => runExclusive(async () => {
    const { virtual_contribution_min, virtual_contribution_max } = config()
    const data = {
      callback_value: buildSettlementCallbackValue({}, virtual_contribution_min, virtual_contribution_max),
      raw_detail: JSON.stringify({ isEnded: true, debugComplete: true }),
    }
    const answer = await postRewardAd<RewardAdSettleResult>('debugComplete', data, { context: data })
    if (!answer) {
      core.toast('调试结算请求失败')
      void figures.loadUserData()
      return
    }
    if (answer.refusal) {
      core.toast(refusalText(answer.refusal, '调试结算失败'))
      return
    }
    figures.applySettlement(answer.payload)
    logAdReturns('debugComplete', answer.payload)
    core.toast('调试结算成功', undefined, 'success')
  })

  onShow(() => {
    // Confirms under the busy guard shared with the tap handler; the figures are loaded only if
    // nothing is pending.
    if (byCallback.isPending())
      void runExclusive(byCallback.confirm)
    else
      void figures.loadUserData()
  })
  onHide(byCallback.stop)

  return { isLoading, watchRewardAd, debugCompleteSettlement, restart, addStay: byCallback.addStay }
}
