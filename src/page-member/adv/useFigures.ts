import { onScopeDispose, ref } from 'vue'
import { useLatestRequest } from '@/composables/useLatestRequest'
import { pause } from '@/utils/pause'
import type { RewardAdSettleResult, RewardUserData, StayRewardResult } from './adv.dto'
import { askRewardAd } from './api'

const isCount = (count = -1) => count >= 0

/** ms between checks for a video that the server counts late; the advert service may take about ten minutes */
const retryDelays = [2, 4, 8, 16, 32, 64, 128, 256].map(seconds => seconds * 1000)

/** The member's contribution points, and today's tasks. */
export function useFigures(dailyTasks: () => number) {
  const userData = ref<RewardUserData>({ personal_contribution: 0, team_contribution: 0, task_total: 10, task_completed: 0, task_remaining: 0 })
  const requests = useLatestRequest()
  const page = new AbortController()
  onScopeDispose(() => page.abort())

  function readFigures({ personal_contribution = 0, team_contribution = 0, task_completed = 0, ...payload }: Partial<RewardUserData>): RewardUserData {
    const task_total = payload.task_total || dailyTasks()
    const task_remaining = payload.task_remaining ?? Math.max(0, task_total - task_completed)
    return { personal_contribution, team_contribution, task_total, task_completed, task_remaining }
  }

  /** Loads the figures. Returns undefined if the call failed. */
  async function loadUserData(options: Parameters<typeof askRewardAd>[2] = {}): Promise<RewardUserData | undefined> {
    const isLatest = requests.begin()
    const answer = await askRewardAd<RewardUserData>('getUserData', {}, { signal: page.signal, ...options })
    if (!answer || answer.refusal)
      return
    const figures = readFigures(answer.payload)
    if (isLatest())
      userData.value = figures
    return figures
  }

  /** Updates the figures after a reward. */
  function applyResult({ current_personal_contribution, current_team_contribution, completed_count = -1 }: Partial<RewardAdSettleResult & StayRewardResult>) {
    // A reply that was sent before the reward is outdated.
    requests.cancel()
    const { personal_contribution, team_contribution, task_completed, task_remaining, task_total } = userData.value
    const isCounted = isCount(completed_count)
    userData.value = {
      personal_contribution: current_personal_contribution ?? personal_contribution,
      team_contribution: current_team_contribution ?? team_contribution,
      task_total,
      task_completed: isCounted ? completed_count : task_completed,
      task_remaining: isCounted ? Math.max(0, task_total - completed_count) : task_remaining,
    }
  }

  /** Updates the figures after a video, and reloads them if the result doesn't include the number of videos. */
  function applySettlement(result: Partial<RewardAdSettleResult>) {
    applyResult(result)
    if (!isCount(result.completed_count))
      void loadUserData()
  }

  /** Reloads the figures until the server has counted a video. */
  async function awaitVideo() {
    for (const delay of retryDelays) {
      if (!await pause(delay, page.signal))
        return
      const { task_completed } = userData.value
      const figures = await loadUserData({ quiet: true })
      if (figures && figures.task_completed > task_completed)
        return
    }
  }

  return { userData, loadUserData, applyResult, applySettlement, awaitVideo }
}

export type Figures = ReturnType<typeof useFigures>
