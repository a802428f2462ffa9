import { computed, onScopeDispose, ref } from 'vue'
import { core } from '@/core'
import { CallFailed } from '@/core/callFailed'
import type { ServerReply } from '@/core/reply.dto'
import { advertFailure, playVideo, prepareVideo } from '@/platform/adverts'
import { isRecord } from '@/shared/values'
import { isRefused, nestedPayloadOf } from '@/utils/requests/replyPayload'
import { rewardAdDeviceId } from './deviceId'
import type { RewardAdPayload } from './rewardAd.dto'

/** Which page shows the videos. */
type RewardAdSource = 'signin' | 'provider'

interface RewardAdResult {
  granted: boolean
  /** the reason for a refusal, if the server has given one */
  message: string
  payload: RewardAdPayload
}

const ownUid = () => core.userinfo.uid || 0

/**
 * By page and member, the nonce of a watched video whose settlement got no answer. A nonce is paid only once, so the next
 * tap sends it again.
 */
const unanswered = new Map<string, string>()

/** Rewarded videos of a page. One plays at a time, and the advert units alternate. */
export function useRewardAd(source: RewardAdSource) {
  /** nonce of the current attempt: a video is playing or being settled */
  const attempt = ref('')
  const page = new AbortController()
  onScopeDispose(() => page.abort(), true)
  let rotateIndex = 0

  const nextUnit = (units: string[]) => units[rotateIndex % units.length]!.trim()

  /** Preloads the next video. */
  async function prepare(units: string[]) {
    if (units.length && nextUnit(units))
      await prepareVideo(nextUnit(units))
  }

  function pickUnit(units: string[]): string | undefined {
    if (!units.length)
      return void core.toast('后台未配置激励视频广告位')
    const unit = nextUnit(units)
    rotateIndex++
    if (!unit)
      return void core.toast('激励视频广告位无效')
    return unit
  }

  async function isWatched(adpid: string): Promise<boolean> {
    const extra = JSON.stringify({ scene: `${source}_ad`, adpid, ts: Date.now() })
    try {
      const { isEnded } = await playVideo(adpid, { userId: String(ownUid() || ''), extra }, page.signal)
      if (!isEnded && !page.signal.aborted)
        core.toast('请完整观看广告才能获得奖励')
      return isEnded
    }
    catch (error) {
      const { errCode, errMsg } = advertFailure(error)
      core.toast(`激励视频加载失败（${errCode}）：${errMsg}`)
      return false
    }
  }

  const key = () => `${source}${ownUid()}`

  async function rewardAdSettle(nonce: string, isRepeated: boolean): Promise<RewardAdResult | undefined> {
    try {
      const reply = await core.post<ServerReply>('signin/watchAdComplete', { nonce, device_id: rewardAdDeviceId(), source }, { quiet: true })
      if (isRecord(reply))
        return { granted: !isRefused(reply), message: typeof reply.message === 'string' ? reply.message : '', payload: nestedPayloadOf<RewardAdPayload>(reply) }
    }
    catch (error) {
      if (!(error instanceof CallFailed) || error.reason === 'session')
        throw error
    }
    // A server that never answers to this nonce must not keep the member from watching the next video.
    if (!isRepeated || !core.networkState)
      unanswered.set(key(), nonce)
    core.toast('结算请求失败，请稍后重试')
  }

  /**
   * Plays a video and requests the reward, or only requests it again for the last video. Undefined without a settlement;
   * the member has then seen why.
   */
  async function playRewardAd(units: string[]): Promise<RewardAdResult | undefined> {
    if (attempt.value)
      return
    const watched = unanswered.get(key())
    unanswered.delete(key())
    const adpid = watched ? '' : pickUnit(units)
    if (adpid === undefined)
      return
    const nonce = watched ?? `sa${ownUid()}${Date.now()}${Math.floor(Math.random() * 1_000_000)}`
    const end = () => {
      if (attempt.value === nonce)
        attempt.value = ''
    }
    attempt.value = nonce
    try {
      if (!watched) {
        if (!await isWatched(adpid))
          return
        // The next video may start while a slow settlement is still pending.
        prepare(units).then(end, () => {})
      }
      return await rewardAdSettle(nonce, watched !== undefined)
    }
    finally {
      end()
    }
  }

  return { playing: computed(() => attempt.value !== ''), playRewardAd, prepare }
}
