import type { Component } from 'vue'
import PluginPagediyBanner from './plugin-pagediy-banner.vue'
import PluginPagediyBlank from './plugin-pagediy-blank.vue'
import PluginPagediyGuide from './plugin-pagediy-guide.vue'
import PluginPagediyHover from './plugin-pagediy-hover.vue'
import PluginPagediyImgwindow from './plugin-pagediy-imgwindow.vue'
import PluginPagediyNotice from './plugin-pagediy-notice.vue'
import PluginPagediySearch from './plugin-pagediy-search.vue'
import PluginPagediyTitle from './plugin-pagediy-title.vue'

/** Which component draws a block of which type. Each is given `BlockProps` and may emit `BlockEvents`, see ./page. */
export const blocks: Record<string, Component> = {
  banner: PluginPagediyBanner,
  blank: PluginPagediyBlank,
  guide: PluginPagediyGuide,
  hover: PluginPagediyHover,
  imgwindow: PluginPagediyImgwindow,
  notice: PluginPagediyNotice,
  search: PluginPagediySearch,
  title: PluginPagediyTitle,
}
