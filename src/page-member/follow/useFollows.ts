/*
 * Holds the state of the page with three follow lists and decides which one is loaded. Global fans
 * come from useGlobalFans and are searched on the phone, while the other two tabs share one paged
 * list whose route and keyword are read at each request. Tab and keyword must therefore be set
 * before that list is reset. Follow changes are written to both sources, so that switching tabs
 * doesn't show an old state.
 */
import { computed, reactive, ref, watch } from 'vue'
import { core } from '@/core'
import { useEvent } from '@/platform/events'
import { onLoad, onPullDownRefresh, onShow, usePage } from '@/platform/pages'
import { isRecord, toInteger } from '@/shared/values'
import { followOrUnfollow } from '@/utils/members/follow'
import type { FollowRow, FollowTotals } from './follow.dto'
import { type FollowTab, rowButton, swipedTabs } from './rowButton'
import { useFollowList } from './useFollowList'
import { useGlobalFans } from './useGlobalFans'

const titles = ['全域粉丝', '关注', '粉丝'] as const

export type ShownRow = Omit<FollowRow, 'is_mutual'> & { is_mutual?: boolean }

/**
 * The length of each list, which some servers send in `message`. Undefined for a refusal.
 * @shaped
 */
function totalsIn(reply: unknown): FollowTotals | undefined {
  const given = isRecord(reply) && isRecord(reply.message) ? reply.message : reply
  return isRecord(given) && given.type !== 'error' ? given as unknown as FollowTotals : undefined
}

/** The three lists: fans with the widest reach, following, and fans. */
export function useFollows() {
  const { setTitle } = usePage()
  const tab = ref<FollowTab>(0)
  const keyword = ref('')
  const counts = ref<FollowTotals>({ following_count: 0, fans_count: 0, global_fans_count: 0 })
  /** uids of rows whose follow request is running */
  const busy = reactive(new Set<number>())
  // Loading already requests everything, so the first show must not do it again.
  let isFirstShow = true

  const fans = useGlobalFans()
  const { list, failureText, patch: patchList } = useFollowList(() => ({ route: tab.value === 1 ? 'follow/following' : 'follow/fans', keyword: keyword.value }))

  const tabLabels = computed(() => [
    { key: 0, name: `${titles[0]}（${counts.value.global_fans_count}）` },
    { key: 1, name: `${titles[1]}(${counts.value.following_count})` },
    { key: 2, name: `${titles[2]}(${counts.value.fans_count})` },
  ] as const)

  /** There are few global fans, so the app searches them itself. */
  const shownFans = computed(() => {
    // An empty search text is contained in every name, so it leaves all rows visible.
    const text = keyword.value.toLowerCase()
    return fans.rows.value.filter(({ nickname, userid, remark }) => [nickname, userid, remark].some(name => name.toLowerCase().includes(text)))
  })

  async function loadCounts() {
    const reply = await core.get('follow/counts', {}, { quiet: true }).catch(() => undefined)
    // A failed or refused request keeps the numbers that are already shown.
    counts.value = totalsIn(reply) ?? counts.value
  }
  // The list brings its own count, which is newer than the one from follow/counts when a sync
  // finishes. Undefined means that no list is held, and changes nothing.
  watch(fans.count, global_fans_count => global_fans_count !== undefined && (counts.value = { ...counts.value, global_fans_count }))

  /** Reloads the list of the current tab from the start. */
  function loadCurrentTab() {
    setTitle(titles[tab.value])
    if (tab.value !== 0)
      return list.reset()
    // Puts the stored rows on screen while the request below is still running.
    fans.restoreGlobalFansCache()
    return fans.loadGlobalFans()
  }

  function switchTab(chosen: FollowTab) {
    if (chosen === tab.value)
      return
    // Besides ignoring the late reply, this clears the syncing flag, which would otherwise make
    // the next unforced load return early.
    if (tab.value === 0)
      fans.cancel()
    tab.value = chosen
    void loadCurrentTab()
  }

  onLoad((query) => {
    // Anything but 1 or 2 in the address, including a missing value, opens the global fans.
    const wanted = toInteger(query.tab)
    tab.value = wanted === 1 || wanted === 2 ? wanted : 0
    void loadCounts()
    void loadCurrentTab()
  })

  /** Rows may have changed on another page. */
  const reload = () => tab.value === 0 ? fans.loadGlobalFans() : list.refresh()
  onShow(() => {
    if (!isFirstShow) {
      void loadCounts()
      void reload()
    }
    isFirstShow = false
  })
  // The other lists reload themselves.
  onPullDownRefresh(() => Promise.all([loadCounts(), tab.value === 0 && fans.loadGlobalFans(true)]))
  useEvent('social-relation-change', loadCounts)
  useEvent('SRfollow', () => {
    void loadCounts()
    if (tab.value === 0)
      void fans.loadGlobalFans()
  })

  function search(text: string) {
    if (text === keyword.value)
      return
    keyword.value = text
    // On the first tab, shownFans follows the keyword without a request.
    if (tab.value !== 0)
      void list.reset()
  }

  let touched = { x: 0, y: 0 }
  const touchStart = ({ touches: [touch] }: TouchEvent) => touched = { x: touch?.clientX ?? 0, y: touch?.clientY ?? 0 }
  function touchEnd({ changedTouches: [touch] }: TouchEvent) {
    // A swipe to the left gives 1 and moves to the next tab. On the last tab, 2 + 1 is capped at
    // 2, which switchTab ignores as the current one.
    if (touch)
      switchTab(Math.min(2, Math.max(0, tab.value + swipedTabs(touch.clientX - touched.x, touch.clientY - touched.y))) as FollowTab)
  }

  /** Updates a member in both lists, since they may be in both. */
  function patch(uid: number, { is_mutual, ...changes }: Partial<FollowRow>) {
    // An undefined is_mutual is left out, since spreading it would erase the row's value. A patch
    // with only a remark thus keeps the relation. Global fan rows have no such field, so they get
    // the other changes alone.
    patchList(uid, { ...changes, ...is_mutual !== undefined && { is_mutual } })
    fans.updateGlobalFansCachedRow(uid, changes)
  }

  async function toggleFollow(row: ShownRow) {
    const { uid } = row
    // A second tap on the same row is dropped while its request runs; other rows stay usable.
    if (busy.has(uid))
      return
    busy.add(uid)
    try {
      // The tab decides which relation the button stands for, so it is worked out before the wait.
      // Without a result, the rows stay as they are.
      const relation = await followOrUnfollow(uid, rowButton(tab.value, row).relation)
      if (!relation)
        return
      const { is_following = false, is_mutual = false } = relation
      patch(uid, { is_following, is_mutual })
      // The tab is read again after the wait. An unfollowed member leaves the list only if the
      // following tab is on show now.
      if (tab.value === 1 && !is_following)
        list.remove(uid)
    }
    finally {
      // Runs after the early return and after an error too, or the row would stay locked.
      busy.delete(uid)
    }
  }

  return { tab, tabLabels, title: computed(() => titles[tab.value]), keyword, list, failureText, fans, shownFans, busy, switchTab, search, touchStart, touchEnd, patch, toggleFollow }
}
