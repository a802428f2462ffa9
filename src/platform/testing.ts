import { mount, type VueWrapper } from '@vue/test-utils'
import type { Component } from 'vue'
import { openPage, registerPages, type PageSettings } from './pages'
import PageStack from './PageStack.vue'

const home = 'pages/index/index'

/** For tests: mounts the page stack with this component as its only page. The component may consist of a `setup` only. */
export async function openTestPage(component: Component, query: Record<string, unknown> = {}, settings: Partial<PageSettings> = {}): Promise<VueWrapper> {
  const path = settings.path ?? home
  registerPages([{ path, ...settings }], { [`/src/${path}.vue`]: async () => ({ default: component }) }, { home, defaultTitle: '' })
  await openPage(`/${path}`, 'relaunch', query)
  return mount(PageStack)
}
