import { computed, ref, type Ref } from 'vue'
import { core } from '@/core'
import { useEvent } from '@/platform/events'
import { hostedTabs, usableNavs } from '../tabs'
import type { MainPageData } from './home.dto'

/** Which tabs the server gives this member, and which one is current. `asked`: the one that the page was opened for. */
export function useTabs(data: Readonly<Ref<MainPageData>>, asked: string) {
  const navs = computed(() => usableNavs(data.value.mainnavs))
  /** The contacts share the conversations' place in the bar, and the title bar switches between the two. */
  const merged = computed(() => data.value.switchs.mergeContact ?? false)
  const tabs = computed(() => hostedTabs(merged.value ? [...navs.value, { key: 'contacts', name: '通讯录' }] : navs.value))
  const chosen = ref(asked)
  const navkey = computed(() => {
    const wanted = chosen.value || data.value.navkey
    return tabs.value.includes(wanted) ? wanted : tabs.value[0] ?? 'dialogs'
  })

  const isMerged = computed(() => merged.value && ['dialogs', 'contacts'].includes(navkey.value))
  /** the one that the bar marks */
  const barKey = computed(() => isMerged.value ? 'dialogs' : navkey.value)

  function show(key: string) {
    chosen.value = key
  }

  // Other pages may count the tabs otherwise, so the name goes first.
  useEvent('checkoutBar', ({ index = -1, key }) => {
    const nav = navs.value.find(nav => nav.key === key) ?? navs.value[index]
    if (nav?.url)
      core.navito(nav.url)
    else if (nav)
      show(nav.key)
  })

  return { navs, tabs, navkey, barKey, isMerged, show }
}
