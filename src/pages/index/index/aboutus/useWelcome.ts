import { computed, ref, watch } from 'vue'
import { needsMember, type FootNav } from '@/components/layout/footbar/footNav'
import { core } from '@/core'
import { useEvent } from '@/platform/events'

/** Tabs that visitors can use without an account. */
const feeds = ['moment', 'nearby', 'mall']

/** The state of the page that replaces the home page for visitors, and for members without network and cached data. */
export function useWelcome() {
  const runshow = computed(() => core.system.runshow)
  const isVisitor = computed(() => !core.userinfo.uid)
  /** Only the state at the start counts: losing the connection later doesn't close a feed. */
  const startsOffline = ref(!core.networkState)
  /** key of the tab that the visitor has selected */
  const chosen = ref('')

  const shown = computed(() => startsOffline.value ? 'splash' : chosen.value || runshow.value.type || 'splash')
  const isFeed = computed(() => feeds.includes(shown.value))
  /** Tabs that open a feed, a page or the sign-in. */
  const navs = computed(() => isFeed.value ? (runshow.value.tabbar as FootNav[]).filter(nav => nav.url || needsMember(nav) || feeds.includes(nav.key)) : [])

  // After a start with cached data, any reply from the server tells whether the configuration has changed.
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
