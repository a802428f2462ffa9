import { shallowRef } from 'vue'
import { useDelay } from '@/composables/useDelay'
import { core } from '@/core'
import { useEvent } from '@/platform/events'
import { onHide } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { isRecord, parseRecord } from '@/shared/values'
import { normalizeFollowCounts } from './followCounts'

/** ms; combines several requests for the figures */
const DEBOUNCE = 120

/** The numbers of fans and of followed members. */
export function useFollowCounts() {
  const key = `velmora_follow_counts${core.userinfo.uid}`
  const followCounts = shallowRef(normalizeFollowCounts(parseRecord(storage.get(key))))

  function take(counts: typeof followCounts.value) {
    followCounts.value = counts
    try {
      storage.set(key, counts)
    }
    catch {
      // The copy isn't essential: the server has the figures.
    }
  }

  async function fetchFollowCounts() {
    const reply = await core.get<Record<string, unknown>>('follow/counts', {}, { quiet: true }).catch(() => undefined)
    if (reply && reply.type !== 'error')
      take(normalizeFollowCounts(isRecord(reply.message) ? reply.message : reply, followCounts.value))
  }

  const fetching = useDelay(fetchFollowCounts, DEBOUNCE)
  onHide(fetching.cancel)
  useEvent('social-relation-change', fetchFollowCounts)
  useEvent('SRfollow', fetchFollowCounts)

  /** Opens a list: 0 fans across the whole network, 1 followed members, 2 fans, which marks new fans as seen. */
  function naviToFollow(tab: 0 | 1 | 2) {
    if (tab === 2) {
      take({ ...followCounts.value, fans_growth: 0 })
      core.post('follow/markFansSeen', {}, { quiet: true }).catch(() => {})
    }
    core.navito('member/follow/index', { tab })
  }

  return { followCounts, refresh: fetching.restart, naviToFollow }
}
