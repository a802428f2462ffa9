import type { Component } from 'vue'
import PluginPagediyBanner from './plugin-pagediy-banner.vue'
import PluginPagediyBlank from './plugin-pagediy-blank.vue'
import PluginPagediyGoods1 from './plugin-pagediy-goods1.vue'
import PluginPagediyGoods2 from './plugin-pagediy-goods2.vue'
import PluginPagediyGoods3 from './plugin-pagediy-goods3.vue'
import PluginPagediyGoodsorder from './plugin-pagediy-goodsorder.vue'
import PluginPagediyGuide from './plugin-pagediy-guide.vue'
import PluginPagediyHover from './plugin-pagediy-hover.vue'
import PluginPagediyImgwindow from './plugin-pagediy-imgwindow.vue'
import PluginPagediyListnav from './plugin-pagediy-listnav.vue'
import PluginPagediyNav from './plugin-pagediy-nav.vue'
import PluginPagediyNotice from './plugin-pagediy-notice.vue'
import PluginPagediySearch from './plugin-pagediy-search.vue'
import PluginPagediyShoporder from './plugin-pagediy-shoporder.vue'
import PluginPagediyTitle from './plugin-pagediy-title.vue'
import PluginPagediyUser from './plugin-pagediy-user.vue'

/** The component for each type of block. It gets `BlockProps` and may emit `BlockEvents`, see ./blockProps. */
export const blocks: Record<string, Component> = {
  banner: PluginPagediyBanner,
  blank: PluginPagediyBlank,
  goods1: PluginPagediyGoods1,
  goods2: PluginPagediyGoods2,
  goods3: PluginPagediyGoods3,
  goodsorder: PluginPagediyGoodsorder,
  guide: PluginPagediyGuide,
  hover: PluginPagediyHover,
  imgwindow: PluginPagediyImgwindow,
  listnav: PluginPagediyListnav,
  myplugin: PluginPagediyListnav,
  nav: PluginPagediyNav,
  notice: PluginPagediyNotice,
  search: PluginPagediySearch,
  seller: PluginPagediyListnav,
  shoporder: PluginPagediyShoporder,
  title: PluginPagediyTitle,
  user: PluginPagediyUser,
}
