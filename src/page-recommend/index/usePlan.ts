/*
 * Loads the title and counts alongside the adverts, once when the page opens and again on each
 * pull to refresh. Neither load waits for the other.
 */
import { ref } from 'vue'
import { onLoad, onPullDownRefresh, usePage } from '@/platform/pages'
import { getPlanData } from '../planReply'
import type { PlanCounts } from '../recommend.dto'
import { useBanner } from './useBanner'

/** The title, the counts and the adverts above the lists. */
export function usePlan() {
  const { setTitle } = usePage()
  const title = ref('名片推荐计划')
  const counts = ref<PlanCounts>({ source: 0, completed: 0, initiate: 0 })
  const { banner, loadBanner } = useBanner()

  async function loadCounts() {
    const reply = await getPlanData<PlanCounts>('recommend/statistics')
    if (!reply)
      return
    counts.value = reply
    // A reply without `plan_title` keeps the current title, so one from an earlier load survives a
    // refresh.
    title.value = reply.plan_title || title.value
    setTitle(title.value)
  }

  function load() {
    void loadBanner()
    void loadCounts()
  }

  onLoad(load)
  onPullDownRefresh(load)
  return { title, counts, banner }
}
