import { computed, proxyRefs, watch, watchEffect } from 'vue'
import { core } from '@/core'
import { navigateByPushPayload } from '@/core/pushTarget'
import { useEvent } from '@/platform/events'
import { onShow, preparePage, usePage } from '@/platform/pages'
import { useRootStore } from '@/store/root'
import { useContactsSync } from '../contacts/useContactsSync'
import { useConversationList } from '../conversations/useConversationList'
import { preloadTabs } from '../tabs/lazyTab'
import { useAppSettings } from './useAppSettings'
import { useConnection } from './useConnection'
import type { Launch } from './useHomeQuery'
import { useMainData } from './useMainData'
import { usePushClient } from './usePushClient'
import { useTabs } from './useTabs'

/** The home page of the current member. It is created anew for another member. */
export function useMemberHome(launch: Launch) {
  const page = usePage()
  const store = useRootStore()
  const { data, inited, failed, load } = useMainData(() => conversations.fetch())
  const tabs = useTabs(data, launch.tab.value)
  const connection = useConnection()
  const conversations = useConversationList({
    data,
    inited,
    listShown: computed(() => tabs.navkey.value === 'dialogs'),
    loadMainData: load,
  })
  const virtualContactsEnabled = computed(() => data.value.switchs.contactsVirtualList ?? false)
  const contactsInSight = useContactsSync(inited, tabs.navkey, virtualContactsEnabled)
  usePushClient()
  useAppSettings()

  const kept = conversations.restore()
  if (kept)
    data.value = kept
  const loaded = computed(() => inited.value || !!kept || conversations.rows.value.length > 0)
  const title = computed(() => inited.value ? data.value.title : `${data.value.title}(连接中...)`)
  watchEffect(() => page.setTitle(data.value.title))

  load()
  onShow(() => {
    if (!inited.value)
      load()
  })

  watch(inited, () => {
    void prepareOthers()
    if (!openPush() && launch.redirect.value)
      core.openPeerLink(launch.redirect.value)
    launch.redirect.value = ''
  })
  useEvent('PendingPushPayload', () => {
    if (inited.value)
      openPush()
  })
  function refreshAssistant() {
    if (data.value.switchs.botSub)
      void store.refreshBotSub({ force: true })
  }
  // The payment may have changed what the home page shows, such as a membership, a number or a pinned entry.
  useEvent('ProxyPayPaid', () => {
    void load()
    refreshAssistant()
  })
  useEvent('BotSubChanged', refreshAssistant)
  useEvent('dialogsTabDoubleTap', () => conversations.jumpToUnread())

  return proxyRefs({ ...tabs, ...connection, data, inited, failed, load, loaded, title, conversations, virtualContactsEnabled, contactsInSight })
}

/**
 * Preloads the code of chats and tabs, so that they open quickly and without a network. The sign-in page is needed after
 * signing out.
 */
async function prepareOthers() {
  await preparePage('page-dialog/index')
  await preloadTabs()
  await preparePage('page-member/setting')
  await preparePage('pages/auth/index')
}

/** Opens the target of a tapped notification, if there is one. */
function openPush(): boolean {
  const payload = core.pendingPushPayload
  core.pendingPushPayload = undefined
  return navigateByPushPayload(payload)
}

export type MemberHome = ReturnType<typeof useMemberHome>
