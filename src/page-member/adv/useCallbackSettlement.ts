import { onScopeDispose } from 'vue'
import { core } from '@/core'
import { pause } from '@/utils/pause'
import { postRewardAd, refusalText } from './api'
import type { Figures } from './useFigures'

const settlementConfirmDelays = [0, 500, 1000, 1500, 2500, 4000]
const UNPREPARED = '广告结算准备失败，请稍后重试'

/** How the member stood before the video. */
interface Baseline {
  videos: number
  points: number
  /** points that have come since without a video: as the figures showed them, and as staying brought them */
  risen: number
  stayed: number
}

/**
 * The advert service tells the server of a video that was watched. All that the page sees of it is that its figures
 * rise, perhaps after a while.
 */
export function useCallbackSettlement({ loadUserData }: Figures) {
  let baseline: Baseline | undefined
  /** A video was watched to the end, and hasn't shown in the figures. */
  let pending = false
  let polls = new AbortController()

  /** The server's word for the next video, which the advert service repeats; nothing once the member knows why. */
  async function prepare(adpid: string): Promise<string | undefined> {
    // Figures from before would show earlier videos as this one.
    const before = await loadUserData({ quiet: true })
    const answer = before && await postRewardAd<{ token: string }>('prepareSettlement', { adpid }, { context: { adpid } })
    const token = answer?.payload.token?.trim()
    if (!before || !answer || answer.refusal || !token) {
      core.toast(answer?.refusal ? refusalText(answer.refusal, UNPREPARED) : UNPREPARED)
      return
    }
    baseline = { videos: before.task_completed, points: before.personal_contribution, risen: 0, stayed: 0 }
    return token
  }

  /** The points that the video has brought, once it shows. */
  async function poll(before: Baseline, signal: AbortSignal): Promise<number | undefined> {
    const figures = await loadUserData({ quiet: true, signal, context: { scene: 'settlement-confirm' } })
    if (!figures)
      return
    const risen = figures.personal_contribution - before.points
    if (figures.task_completed > before.videos)
      return risen - Math.max(before.risen, before.stayed)
    before.risen = Math.max(before.risen, risen)
  }

  /** Looks until the video shows, a few times. What hasn't shown by then is looked for again later. */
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
    /** Points that staying has brought are none of the video's. */
    addStay: (points: number) => {
      if (baseline)
        baseline.stayed += points
    },
  }
}
