/*
 * Runs the sign-in page: loads its data whenever it shows, tells why no video can be watched, and
 * plays videos for credit. `data` is the shared state; replies are merged into it, and video
 * results patch it. `watchAd` checks the obstacles, offers the contract if it is open, and then
 * hands over to `doWatchAd`, which settles the result. Two things may arrive late and are guarded:
 * results of overlapping videos by a running number, and a lost answer about the contract by a
 * reload before the member is asked again.
 */
import { computed, ref, shallowRef } from 'vue'
import { useBusy } from '@/composables/useBusy'
import { useCountdown } from '@/composables/useCountdown'
import { useDelay } from '@/composables/useDelay'
import { core } from '@/core'
import { CallFailed } from '@/core/callFailed'
import type { ServerReply } from '@/core/reply.dto'
import { onShow, usePage } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { twoDigits } from '@/shared/timeText'
import { pause } from '@/utils/pause'
import { isRefused, nestedPayloadOf } from '@/utils/requests/replyPayload'
import { rewardAdDeviceId } from '@/utils/rewardAd/deviceId'
import type { RewardAdPayload } from '@/utils/rewardAd/rewardAd.dto'
import { useRewardAd } from '@/utils/rewardAd/useRewardAd'
import { applyPageData } from './applyPageData'
import type { SigninPageData } from './signin.dto'

const NEED_REALNAME = '请先完成实名认证后再观看广告领取奖励'

/** Two decimals, none for a whole number. */
export const creditText = (amount = 0) => Number.isInteger(amount) ? String(amount) : amount.toFixed(2)

export function useSignin() {
  const { isOnTop } = usePage()
  // A shallow ref reacts only to a new object, so changes replace `data.value` instead of writing
  // into it.
  const data = shallowRef<SigninPageData>()
  const failed = ref(false)
  const { playing, playRewardAd, prepare } = useRewardAd('signin')
  const { busy: asking, runExclusive } = useBusy()
  const { remaining: restRemaining, restart: startRestCountdown } = useCountdown()
  const restText = computed(() => `${twoDigits(Math.floor(restRemaining.value / 60))}:${twoDigits(restRemaining.value % 60)}`)
  /** Storage key: the member has signed the contract, and isn't asked again on this phone. */
  const signedKey = () => `velmora_auto_place_signed_v1_${core.userinfo.uid}`

  const creditName = computed(() => data.value?.credit_name || data.value?.sign.unit || '流量券')
  const needRealname = computed(() => data.value !== undefined && data.value.ad.require_realname === 1 && data.value.ad.realname_verified !== 1)

  /** Why no video can be watched now; empty if one can. */
  const obstacle = computed(() => {
    // The first reason that applies wins, so the countdown shows only if nothing else stands in
    // the way.
    const ad = data.value?.ad
    if (!ad)
      return '加载中...'
    if (ad.daily_count <= 0)
      return '暂未开放观看广告'
    if (needRealname.value)
      return '请先完成实名认证'
    if (ad.multi_blocked === 1)
      return '本设备/网络今日奖励名额已用完'
    return restRemaining.value > 0 ? `休息中 ${restText.value} 后可继续` : ''
  })

  /** Gives whether the page now shows the server's data. */
  async function loadPageData(): Promise<boolean> {
    failed.value = false
    try {
      const reply = await core.get<ServerReply>('signin/getPageData', { device_id: rewardAdDeviceId() })
      if (isRefused(reply)) {
        // A failed refresh leaves the page that is already shown; only a first load without data
        // counts as failed.
        failed.value = !data.value
        core.toast(String(reply.message || '加载失败'))
        return false
      }
      const given = nestedPayloadOf<SigninPageData>(reply)
      const page = applyPageData(given, data.value)
      data.value = page
      // Without `ad` in the reply, `page.ad` holds the former settings, and their rest seconds
      // would start a countdown again that has partly run.
      if (given.ad) {
        startRestCountdown(page.ad.rest_remaining_seconds)
        // A failure to prepare the videos doesn't make the loaded page count as failed.
        prepare(page.ad.reward_adpids).catch(() => {})
      }
      return true
    }
    catch (error) {
      failed.value = !data.value
      // Passed on to the caller; `knowsContract` takes it as still unknown.
      throw error
    }
  }

  function changeAd(changes: Partial<SigninPageData['ad']>) {
    if (data.value)
      data.value = { ...data.value, ad: { ...data.value.ad, ...changes } }
  }

  // The check is made when the delay ends, so a member who has moved to another page meanwhile
  // isn't sent to the verification.
  const verification = useDelay(() => isOnTop() && core.navito('authente/index'), 800)

  function askForRealname(text = NEED_REALNAME) {
    core.toast(text)
    verification.restart()
  }

  // The stored mark counts as true, 1 or '1'. Without it the server's flag decides, so a contract
  // signed on another phone is recognised too.
  const isSigned = () => [true, 1, '1'].includes(storage.get<boolean | number | string>(signedKey()) ?? false) || data.value?.auto_place_sign.signed === true

  /** An answer was lost, so only the server knows whether the contract is signed. */
  let isContractUnclear = false

  // True means that the state is known, not that the contract is signed. A failed reload leaves it
  // unclear, and the next call tries again.
  async function knowsContract(): Promise<boolean> {
    if (isContractUnclear)
      isContractUnclear = !await loadPageData().catch(() => false)
    return !isContractUnclear
  }

  /** Offers to advertise the member's card automatically with the earned credit, unless they have agreed already. */
  async function promptAutoPlaceSign() {
    // `knowsContract` has to come first: it may replace `data`, which the other two checks read.
    if (!await knowsContract() || !data.value?.auto_place_sign.available || isSigned())
      return
    const { threshold, max_times, expected_contacts } = data.value.auto_place_sign
    const times = max_times > 0 ? `，连续 ${max_times} 次` : ''
    const contacts = expected_contacts > 0 ? `，预计获得 ${expected_contacts} 个优质人脉资源` : ''
    const content = `${creditName.value}换人脉资源\n自签约之日起，每新增 ${threshold} ${creditName.value}自动投放${times}${contacts}；`
    if (!await core.confirm(content, '自动签约广告主投放', { confirmText: '是', cancelText: '否', ask: true }))
      return
    core.toast(await signAutoPlace())
    await pause(600)
  }

  async function signAutoPlace(): Promise<string> {
    try {
      const reply = await core.post<ServerReply>('signin/signAutoPlace', {}, { quiet: true })
      // A successful reply without `signed` counts as a refusal too, so nothing is stored for it.
      if (!core.isSuccess(reply) || !nestedPayloadOf<{ signed: boolean }>(reply).signed)
        return String((reply as ServerReply | null)?.message || '签约失败，请稍后重试')
      storage.set(signedKey(), 1)
      return '自动签约成功'
    }
    catch (error) {
      // Only a failed call leaves open whether the server has signed. A session failure or any
      // other error is passed on.
      if (!(error instanceof CallFailed) || error.reason === 'session')
        throw error
      isContractUnclear = true
      // Asks the server at once: if the reloaded page says signed, the member sees a success
      // although the answer was lost.
      return await knowsContract() && isSigned() ? '自动签约成功' : '网络异常，请稍后重试'
    }
  }

  async function watchAd() {
    const page = data.value
    if (!page || playing.value || asking.value)
      return
    if (needRealname.value)
      return askForRealname()
    if (page.ad.daily_count <= 0)
      return core.toast('当前暂未开放观看广告')
    if (page.ad.multi_blocked === 1)
      return core.toast('当前设备/网络今日奖励名额已用完')
    if (restRemaining.value > 0)
      return core.toast(`休息中，${restText.value} 后可继续观看`)
    // While the dialog is open `asking` is true, so another tap returns above. The video follows
    // whether or not the member agrees.
    if (page.auto_place_sign.available && !isSigned())
      await runExclusive(promptAutoPlaceSign)
    // The dialog and the signing take time; no video starts if another page has come on top by
    // then.
    if (isOnTop())
      await doWatchAd(page.ad.reward_adpids)
  }

  /** number of started videos, and the latest one with a result */
  let started = 0
  // If videos 1, 3 and 2 end in this order, this goes 1, 3, 3. Video 2 still gets its toast, but
  // its balance and count are ignored.
  let latestResult = 0

  async function doWatchAd(units: string[]) {
    const video = ++started
    const result = await playRewardAd(units)
    if (!result)
      return
    const { granted, message, payload } = result
    // Applies to refused videos as well, hence before the check of `granted`.
    if (payload.rest_remaining_seconds)
      startRestCountdown(payload.rest_remaining_seconds)
    if (granted) {
      // The result of an earlier video must not replace newer figures.
      if (video > latestResult)
        applyWatchResult(payload)
      latestResult = Math.max(latestResult, video)
      core.toast(`观看完成 +${creditText(payload.reward)}${creditName.value}`)
    }
    else if (payload.need_realname === 1) {
      // Makes `needRealname` true at once, so the next tap asks for verification instead of
      // playing a video.
      changeAd({ require_realname: 1, realname_verified: 0 })
      askForRealname(message || undefined)
    }
    else {
      if (payload.multi_blocked === 1)
        changeAd({ multi_blocked: 1 })
      core.toast(message || '结算失败，请稍后重试')
    }
  }

  function applyWatchResult({ balance, today_watched }: RewardAdPayload) {
    // Compared with undefined because 0 is a valid count, for example on a new day. The balance
    // below likewise changes only if the payload has one.
    if (today_watched !== undefined)
      changeAd({ today_watched })
    if (data.value)
      data.value = { ...data.value, balance: balance ?? data.value.balance }
  }

  // Also runs on the return from another page, so a verification finished there shows up.
  onShow(loadPageData)

  return { data, failed, creditName, obstacle, busy: computed(() => playing.value || asking.value), loadPageData, watchAd }
}
