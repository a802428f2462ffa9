import { mount } from '@vue/test-utils'
import { expect, it } from 'vitest'
import { emit } from '@/platform/events'
import LoadFailed from './LoadFailed.vue'

it.each([
  ['tries again once the network is back', {}, 1],
  ['never retries with `manual`', { manual: true }, undefined],
])('%s', (_, props, retries) => {
  const hint = mount(LoadFailed, { props })
  emit('NetworkStatusChange', { isConnected: false, networkType: 'none' })
  emit('NetworkStatusChange', { isConnected: true, networkType: 'wifi' })
  expect(hint.emitted('retry')?.length).toBe(retries)
  hint.unmount()
})
