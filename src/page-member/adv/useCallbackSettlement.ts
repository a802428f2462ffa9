import { onScopeDispose } from 'vue'
import { core } from '@/core'
import { pause } from '@/utils/pause'
import { postRewardAd, refusalText } from './api'
import type { Figures } from './useFigures'

const settlementConfirmDelays = [0, 500, 1000, 1500, 2500, 4000]
const PREPARE_FAILED = '广告结算准备失败，请稍后重试'

/** The member's figures before the video. */
interface Baseline {
  videos: number
  points: number
  /** points added since then without a video: as seen in the figures, and as credited for staying */
  risen: number
  stayed: number
}

/**
 * Settles videos that the advert service reports to the server. The app only notices that the member's figures rise,
 * possibly with a delay, so it polls them.
 */
export function useCallbackSettlement({ loadUserData }: Figures) {
  let baseline: Baseline | undefined
  /** A video was watched to the end, but the figures don't show it yet. */
  let pending = false
  let polls = new AbortController()

  /**
   * Gets the server's token for the next video, which the advert service sends back. Returns undefined after telling
   * the member why there is none.
   */
  async function prepare(adpid: string): Promise<string | undefined> {
    // With outdated figures, an earlier video would count as this one.
    const before = await loadUserData({ quiet: true })
    const answer = before && await postRewardAd<{ token: string }>('prepareSettlement', { adpid }, { context: { adpid } })
    const token = answer?.payload.token?.trim()
    if (!before || !answer || answer.refusal || !token) {
      core.toast(answer?.refusal ? refusalText(answer.refusal, PREPARE_FAILED) : PREPARE_FAILED)
      return
    }
    baseline = { videos: before.task_completed, points: before.personal_contribution, risen: 0, stayed: 0 }
    return token
  }

  /** The points for the video, or undefined while the server hasn't counted it. */
  async function poll(before: Baseline, signal: AbortSignal): Promise<number | undefined> {
    const figures = await loadUserData({ quiet: true, signal, context: { scene: 'settlement-confirm' } })
    if (!figures)
      return
    const risen = figures.personal_contribution - before.points
    if (figures.task_completed > before.videos)
      return risen - Math.max(before.risen, before.stayed)
    before.risen = Math.max(before.risen, risen)
  }

  /** Polls a few times until the video is counted. If it isn't, the next call continues. */
  async function confirm() {
    stop()
    const { signal } = polls
    for (const delay of settlementConfirmDelays) {
      if (!baseline || !await pause(delay, signal))
        return
      const points = await poll(baseline, signal)
      if (signal.aborted)
        return
      if (points !== undefined) {
        drop()
        core.toast(points > 0 ? `观看完成，贡献值 +${points}` : '广告结算异常，贡献值尚未到账')
        return
      }
    }
    core.toast('奖励确认中，请稍后查看')
  }

  function stop() {
    polls.abort()
    polls = new AbortController()
  }

  function drop() {
    pending = false
    baseline = undefined
  }

  onScopeDispose(() => {
    polls.abort()
    drop()
  })

  return {
    prepare,
    drop,
    stop,
    confirm,
    isPending: () => pending,
    watched: () => {
      pending = true
      return confirm()
    },
    /** Points for staying on the page must not count as the video's. */
    addStay: (points: number) => {
      if (baseline)
        baseline.stayed += points
    },
  }
}
