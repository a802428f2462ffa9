/*
 * Lets the member claim a reward whenever a countdown has run out, then starts the countdown
 * again. A configured time of 0 seconds turns the feature off. The caller starts the first
 * countdown and receives the result of each successful claim.
 */
import { computed } from 'vue'
import { useBusy } from '@/composables/useBusy'
import { useCountdown } from '@/composables/useCountdown'
import { core } from '@/core'
import type { StayRewardResult } from './adv.dto'
import { postRewardAd, refusalText } from './api'
import { type AdConfig, canClaimStayReward, stayRewardPlatformHint } from './config'

/** A repeated reward for staying on the page. Its countdown also runs while the page is covered. */
export function useStayReward(config: () => AdConfig, onClaimed: (result: Partial<StayRewardResult>) => void) {
  const { remaining: stayRewardRemaining, restart } = useCountdown()
  const { busy: stayRewardClaiming, runExclusive } = useBusy()
  const staySeconds = computed(() => config().page_stay_reward_seconds)

  // With 60 configured, a server value of 25 restarts at 25; with 0 configured, any value becomes
  // 0.
  const resetStayRewardCountdown = (seconds = staySeconds.value) => restart(staySeconds.value && seconds)

  function claimStayReward() {
    if (!staySeconds.value || stayRewardClaiming.value)
      return
    if (!canClaimStayReward(config()))
      core.toast(stayRewardPlatformHint(config()))
    else if (stayRewardRemaining.value)
      core.toast('请先停留一会再领取')
    else
      void runExclusive(claim)
  }

  async function claim() {
    const answer = await postRewardAd<StayRewardResult & { remaining_seconds: number }>('claimStayReward')
    // The countdown stays at zero here, so the member can try again at once.
    if (!answer) {
      core.toast('领取请求失败')
      return
    }
    const { payload, refusal } = answer
    if (refusal) {
      // The server's clock decides: if it still counts 25 seconds, the local countdown follows it.
      if (payload.remaining_seconds)
        resetStayRewardCountdown(payload.remaining_seconds)
      core.toast(refusalText(refusal, '领取失败，请稍后重试'))
      return
    }
    onClaimed(payload)
    resetStayRewardCountdown()
    core.toast(`领取成功 +${payload.personal_value ?? 0}`, undefined, 'success')
  }

  return { staySeconds, stayRewardRemaining, stayRewardClaiming, resetStayRewardCountdown, claimStayReward }
}
