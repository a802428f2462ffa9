import { flushPromises } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { emit } from '@/platform/events'
import { restart } from '@/platform/newBuild'
import { goBack, openPage, registerPages } from '@/platform/pages'
import { openTestPage } from '@/platform/testing'
import { lazyTab } from './lazyTab'

vi.mock('@/platform/newBuild', async original => ({ ...await original<object>(), restart: vi.fn() }))

it('restarts the app for a tab whose code has failed to load, but not while another page is open', async () => {
  vi.spyOn(console, 'warn').mockReturnValue()
  await openTestPage(lazyTab(() => Promise.reject(new Error('no connection'))))
  await flushPromises()
  const reconnect = () => emit('NetworkStatusChange', { isConnected: true, networkType: 'wifi' })

  registerPages([{ path: 'other' }], { '/src/other.vue': async () => ({ default: { render: () => null } }) }, { home: '', defaultTitle: '' })
  await openPage('/other')
  reconnect()
  expect(restart).not.toHaveBeenCalled()

  await goBack()
  reconnect()
  expect(restart).toHaveBeenCalled()
})
