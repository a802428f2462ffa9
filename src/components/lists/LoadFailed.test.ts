/*
 * Checks when the hint for a failed load asks for another try by itself: after the network
 * returns, or after a refused visitor has signed in.
 */
import { mount } from '@vue/test-utils'
import { expect, it } from 'vitest'
import { core } from '@/core'
import { noteRefusal } from '@/core/requestOrigin'
import { emit } from '@/platform/events'
import LoadFailed from './LoadFailed.vue'

it.each([
  ['tries again once the network is back', {}, 1],
  ['never retries with `manual`', { manual: true }, undefined],
])('%s', (_, props, retries) => {
  const hint = mount(LoadFailed, { props })
  emit('NetworkStatusChange', { isConnected: false, networkType: 'none' })
  emit('NetworkStatusChange', { isConnected: true, networkType: 'wifi' })
  // `emitted` gives undefined for an event that didn't occur, so the table expects that instead of
  // 0.
  expect(hint.emitted('retry')?.length).toBe(retries)
  hint.unmount()
})

it('asks a refused visitor again only once they have signed in', () => {
  core.userinfo = { ...core.userinfo, uid: 0 }
  noteRefusal(undefined, '')
  const hint = mount(LoadFailed)
  // A connection alone is not enough while `uid` is 0; the same event leads to a retry once it is
  // 7.
  emit('QamSocketConnect', { fromId: '' })
  expect(hint.emitted('retry')).toBeUndefined()
  core.userinfo = { ...core.userinfo, uid: 7 }
  emit('QamSocketConnect', { fromId: '' })
  expect(hint.emitted('retry')).toHaveLength(1)
  hint.unmount()
})
