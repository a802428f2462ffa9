import { mount, type VueWrapper } from '@vue/test-utils'
import type { Component } from 'vue'
import PageStack from './PageStack.vue'
import { openPage, registerPages, type PageSettings } from './pages'

const home = 'pages/index/index'

/** For tests: the page stack with this component, which may be nothing but a `setup`, as its only open page. */
export async function openTestPage(component: Component, query: Record<string, unknown> = {}, settings: Partial<PageSettings> = {}): Promise<VueWrapper> {
  const path = settings.path ?? home
  registerPages([{ path, ...settings }], { [`/src/${path}.vue`]: async () => ({ default: component }) }, { home, defaultTitle: '' })
  await openPage(`/${path}`, 'relaunch', query)
  return mount(PageStack)
}
