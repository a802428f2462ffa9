import type { NavRow } from '../../src/core/state'
import type { Routes } from '../routing'
import { siteOf } from '../data/site'

/** Behind the plus button of the home page. */
const menu: NavRow[] = [
  { key: 'setting', name: '设置', icon: 'cuIcon-settings', url: 'member/setting' },
]

export const navigationRoutes: Routes = {
  navigation: ({ data }) => ({ more: [], popup: menu, dialog: [], releasedate: siteOf(data).releasedate }),
}
