import type { MainPageData } from './home.dto'

export const emptyMainData = (): MainPageData => ({
  title: '首页',
  mainnavs: [],
  navkey: '',
  newfriends: 0,
  groupapplys: 0,
  switchs: { search: 0, mergeContact: false },
})
