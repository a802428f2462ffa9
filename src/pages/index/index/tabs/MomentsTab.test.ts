import { flushPromises, type VueWrapper } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { core } from '@/core'
import { openTestPage } from '@/platform/testing'
import MomentsTab from './MomentsTab.vue'

const none = { page: 1, loadmore: false, list: [] }
const reply = { navs: [{ id: 'square', title: '广场', url: '' }], data: { discovery: [], square: { ...none, tags: [], location: false }, albums: none, groups: none } }

it('loads from the server at the first start and after a new configuration, and otherwise shows the cached data', async () => {
  const get = vi.spyOn(core, 'get').mockResolvedValue(reply)
  let tab: VueWrapper | undefined
  for (let start = 0; start < 2; start++) {
    tab?.unmount()
    tab = await openTestPage(MomentsTab)
    await flushPromises()
    expect(tab.text()).toContain('广场')
    expect(get).toHaveBeenCalledOnce()
  }
  core.system = { ...core.system }
  await flushPromises()
  expect(get.mock.calls.length).toBeGreaterThan(1)
  tab?.unmount()
})
