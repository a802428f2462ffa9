import { computed, ref, watch } from 'vue'
import { needsMember, type FootNav } from '@/components/layout/footbar/footNav'
import { core } from '@/core'
import { useEvent } from '@/platform/events'

/** What visitors can look through, with tabs below it. */
const feeds = ['moment', 'nearby', 'mall']

/** What stands in place of the tabs while nobody is signed in, or while a member's phone is offline and has kept nothing. */
export function useWelcome() {
  const runshow = computed(() => core.system.runshow)
  const isVisitor = computed(() => !core.userinfo.uid)
  /** A connection that breaks takes nothing away from whoever is looking through a feed. */
  const startsOffline = ref(!core.networkState)
  /** the tab that the visitor has gone to */
  const chosen = ref('')

  const shown = computed(() => startsOffline.value ? 'splash' : chosen.value || runshow.value.type || 'splash')
  const isFeed = computed(() => feeds.includes(shown.value))
  /** Those that lead somewhere: to a feed, to a page, or to the sign-in. */
  const navs = computed(() => isFeed.value ? (runshow.value.tabbar as FootNav[]).filter(nav => nav.url || needsMember(nav) || feeds.includes(nav.key)) : [])

  // A start from what the phone has kept hears of a new configuration by the next reply, whichever that is.
  if (isVisitor.value && !core.connected)
    core.cachecloud('advs', true, true).catch(() => {})
  watch(() => core.networkState, (isConnected) => {
    if (isConnected)
      startsOffline.value = false
  })
  useEvent('checkoutBar', ({ key = '' }) => {
    if (isVisitor.value && feeds.includes(key))
      chosen.value = key
  })

  return { runshow, isVisitor, shown, isFeed, navs }
}
