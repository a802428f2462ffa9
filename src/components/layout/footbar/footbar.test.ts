/*
 * Mounts the bottom bar with a few tabs and checks what taps, props and badge events lead to.
 * Events and sign-in prompts land in one shared list, `heard`, in the order they happen, while
 * opened pages go to a mock. Each test starts with an empty list and a signed-in member, and ends
 * by unmounting its bar.
 */
import { mount, type VueWrapper } from '@vue/test-utils'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { core } from '@/core'
import { registerLoginConfirmModal } from '@/core/loginPrompt'
import { emit, on } from '@/platform/events'
import { openPage } from '@/platform/pages'
import footbar from '../footbar.vue'
import { nativeUrl } from './footNav'

// Vitest moves this call above the imports, so the bar gets the mock too. The rest of the module
// stays real.
vi.mock('@/platform/pages', async original => ({ ...await original<object>(), openPage: vi.fn(async () => {}) }))

/**
 * One tab for each path of a tap: the first needs a member and switches the view, the second is
 * open to visitors, and the third needs a member and opens a page.
 */
const navs = [
  { key: 'dialogs', name: '消息', url: '' },
  { key: 'more', name: '发现', url: '' },
  { key: 'mine', name: '我的', url: 'member/setting' },
]
const heard: unknown[] = []
on('checkoutBar', payload => heard.push(payload))
on('dialogsTabDoubleTap', () => heard.push('double tap'))
registerLoginConfirmModal(({ title }) => heard.push(title))
let bar: VueWrapper

function show(props: Record<string, unknown> = {}) {
  bar = mount(footbar, { props: { navs, curPage: 'home', ...props } })
}
/**
 * A badge number stands before the name, as in "2发现", hence `endsWith`.
 */
const tap = (name: string) => bar.findAll('button').find(button => button.text().endsWith(name))?.trigger('click')

beforeEach(() => {
  heard.length = 0
  core.userinfo = { ...core.userinfo, uid: 1 }
})
afterEach(() => bar?.unmount())

it.each([
  ['a page', 'mall/index', 'mall/index'],
  ['a web tab', 'web/index?url=mall%2Findex&bar=1&title=Mall', 'mall/index'],
  ['a broken escape', 'web/index?url=100%&bar=1', '100%'],
])('finds the page address of %s', (_, url, address) => {
  expect(nativeUrl(url)).toBe(address)
})

it('highlights the tab of the current page, and shows a link icon in place of an unknown one', () => {
  const groups = { key: 'groups', name: '群组', url: 'group/index?bar=1', icon: 'i-ri-group-line' }
  // With `current` empty, only the address can mark a tab. The fourth tab differs from the last
  // one in its address alone.
  show({ navs: [...navs, { ...groups, key: 'other', url: 'group/mine?bar=1', icon: 'layui-icon-x' }, groups], current: '', curPage: '', curValue: core.page('group/index', { bar: 1 }) })
  expect(bar.findAll('button').map(button => button.attributes('aria-current'))).toEqual([undefined, undefined, undefined, undefined, 'page'])
  expect(bar.findAll('.icon').slice(3).map(icon => icon.classes()[1])).toEqual(['cuIcon-link', 'i-ri-group-fill'])
})

it('reports a double tap on the current conversations tab, and only one for three taps', async () => {
  vi.useFakeTimers()
  show()
  // The second tap comes 450 ms after the first, which is just too late, so it counts as a new
  // first tap. The third follows after 449 ms and completes the pair. That resets the memory, so
  // the fourth, 100 ms later, starts afresh.
  for (const pause of [450, 449, 100, 1000]) {
    await tap('消息')
    vi.advanceTimersByTime(pause)
  }
  vi.useRealTimers()
  expect(heard).toEqual(['double tap'])
})

it('changes the tab of the home page, or opens a page', async () => {
  show()
  await tap('发现')
  expect(heard).toEqual([{ index: 1, key: 'more' }])
  await tap('我的')
  expect(openPage).toHaveBeenCalledWith('/page-member/setting', 'push', {})
})

it('asks a visitor to sign in, also for a tab that is a page', async () => {
  core.userinfo = { ...core.userinfo, uid: 0 }
  // No tab has this key. A tap on the current tab would end before the sign-in check.
  show({ current: 'splash' })
  await tap('我的')
  await tap('消息')
  await tap('发现')
  expect(heard).toEqual(['请先登录', '请先登录', { index: 1, key: 'more' }])
})

it('keeps a badge for a tab that is added later', async () => {
  show({ navs: navs.slice(0, 1) })
  // The bar has no such tab yet. It stores the badge by key and applies it when the tab arrives,
  // because the row itself brings no `badge`.
  emit('setFootNavBadge', { id: 'more', badgeNum: 2 })
  await bar.setProps({ navs })
  expect(bar.findAll('button')[1]?.text()).toBe('2发现')
})
