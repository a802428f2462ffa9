import { core } from '@/core'
import type { MainPageData } from './home.dto'

/** What holds until the server says otherwise. */
export const emptyMainData = (): MainPageData => ({
  title: '首页',
  mainnavs: [],
  navkey: '',
  newfriends: 0,
  groupapplys: 0,
  switchs: { search: 1, albumpost: true, group: core.system.groupswitch, credit: core.system.creditswitch, botSub: true },
})
