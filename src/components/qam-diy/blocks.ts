import type { Component } from 'vue'
import PluginPagediyBanner from './plugin-pagediy-banner.vue'
import PluginPagediyBlank from './plugin-pagediy-blank.vue'
import PluginPagediyTitle from './plugin-pagediy-title.vue'

/** Which component draws a block of which type. Each is given `BlockProps` and may emit `BlockEvents`, see ./page. */
export const blocks: Record<string, Component> = {
  banner: PluginPagediyBanner,
  blank: PluginPagediyBlank,
  title: PluginPagediyTitle,
}
