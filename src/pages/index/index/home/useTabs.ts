import { computed, ref, type Ref } from 'vue'
import { core } from '@/core'
import { useEvent } from '@/platform/events'
import { hostedTabs, usableNavs } from '../tabs'
import type { MainPageData } from './home.dto'

/** The tabs that the server has configured for this member. `initialKey` is the key of the tab with which the page was opened. */
export function useTabs(data: Readonly<Ref<MainPageData>>, initialKey: string) {
  const navs = computed(() => usableNavs(data.value.mainnavs))
  /** Conversations and contacts share a tab, and the title bar switches between them. */
  const merged = computed(() => data.value.switchs.mergeContact ?? false)
  const tabs = computed(() => hostedTabs(merged.value ? [...navs.value, { key: 'contacts', name: '通讯录' }] : navs.value))
  const chosen = ref(initialKey)
  const navkey = computed(() => {
    const wanted = chosen.value || data.value.navkey
    return tabs.value.includes(wanted) ? wanted : tabs.value[0] ?? 'dialogs'
  })

  const isMerged = computed(() => merged.value && ['dialogs', 'contacts'].includes(navkey.value))
  /** key of the tab that the bar highlights */
  const barKey = computed(() => isMerged.value ? 'dialogs' : navkey.value)

  function show(key: string) {
    chosen.value = key
  }

  // Look for the key first, because other pages may have different indexes.
  useEvent('checkoutBar', ({ index = -1, key }) => {
    const nav = navs.value.find(nav => nav.key === key) ?? navs.value[index]
    if (nav?.url)
      core.navito(nav.url)
    else if (nav)
      show(nav.key)
  })

  return { navs, tabs, navkey, barKey, isMerged, show }
}
