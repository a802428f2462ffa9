import type { Component } from 'vue'
import type { FootNav } from '@/components/layout/footbar/footNav'
import ConversationsTab from './ConversationsTab.vue'
import { later } from './later'

/**
 * The tabs that the home page can show, from left to right: dialogs, contacts, more, mine, nearby, moment, mall.
 * The first one is there at once; the others load their code when they are first opened:
 * `mine: later(() => import('./MineTab.vue')),` with `later` of ./later.
 * Each is given the prop `home`, see `MemberHome` in ../home/useMemberHome; `home.navkey` tells whether it is in view.
 */
export const tabPages: Record<string, Component> = {
  dialogs: ConversationsTab,
  contacts: later(() => import('./ContactsTab.vue')),
  more: later(() => import('./MoreTab.vue')),
  mine: later(() => import('./MineTab.vue')),
  nearby: later(() => import('./NearbyTab.vue')),
  moment: later(() => import('./MomentsTab.vue')),
  mall: later(() => import('./MallTab.vue')),
}

/** Rows with an address are links to pages. */
export function hostedTabs(navs: FootNav[]): string[] {
  const keys = Object.keys(tabPages).filter(tab => navs.some(({ key, url }) => key === tab && !url))
  return keys.length ? keys : ['dialogs']
}

/** Without the tabs that this version of the app doesn't have. */
export function usableNavs(navs: FootNav[]): FootNav[] {
  return navs.filter(({ key, url }) => url || key in tabPages)
}
