import type { NavRow } from '../../src/core/configuration.dto'
import type { Data } from '../base/database'
import { siteOf } from '../data/site'

/** All tabs that the home page can have, in the order of the app. */
const allTabs: NavRow[] = [
  { key: 'dialogs', name: '消息', icon: 'cuIcon-message', url: '' },
  { key: 'contacts', name: '通讯录', icon: 'cuIcon-friend', url: '' },
  { key: 'more', name: '发现', icon: 'cuIcon-apps', url: '' },
  { key: 'mine', name: '我的', icon: 'cuIcon-my', url: '' },
  { key: 'nearby', name: '附近', icon: 'cuIcon-location', url: '' },
  { key: 'moment', name: '动态', icon: 'cuIcon-discover', url: '' },
  { key: 'mall', name: '商城', icon: 'cuIcon-shop', url: '' },
]

/** The tabs that an administrator has chosen, and the one that visitors see first. */
export function tabsOf(data: Data): NavRow[] {
  const site = siteOf(data)
  const shown = [...site.tabs.split(','), site.welcome]
  return allTabs.filter(({ key }) => shown.includes(key))
}
