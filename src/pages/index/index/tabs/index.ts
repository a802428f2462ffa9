import type { Component } from 'vue'
import type { FootNav } from '@/components/layout/footbar/footNav'
import ConversationsTab from './ConversationsTab.vue'
import { preloadedTab } from './lazyTab'

/**
 * The tabs that the home page can show, from left to right. The code of all but the first one is loaded when it is first
 * opened. Each tab receives the prop `home`, see `MemberHome` in ../home/useMemberHome; `home.navkey` is the key of the
 * current tab.
 */
export const tabPages: Record<string, Component> = {
  dialogs: ConversationsTab,
  contacts: preloadedTab(() => import('./ContactsTab.vue')),
  more: preloadedTab(() => import('./MoreTab.vue')),
  mine: preloadedTab(() => import('./MineTab.vue')),
  nearby: preloadedTab(() => import('./NearbyTab.vue')),
  moment: preloadedTab(() => import('./MomentsTab.vue')),
  mall: preloadedTab(() => import('./MallTab.vue')),
}

/** The keys of the tabs within the home page. Entries with an address open other pages. */
export function hostedTabs(navs: FootNav[]): string[] {
  const keys = Object.keys(tabPages).filter(tab => navs.some(({ key, url }) => key === tab && !url))
  return keys.length ? keys : ['dialogs']
}

/** Leaves out tabs that this version of the app doesn't have. */
export function usableNavs(navs: FootNav[]): FootNav[] {
  return navs.filter(({ key, url }) => url || key in tabPages)
}
