/*
 * Runs useMainData against a mocked request and checks how a reply, a failure and a required step
 * change its state, storage and core. Each test must call start, because the scope it creates is
 * stopped afterwards. That ends the watcher on core.system, which would otherwise react to changes
 * by later tests.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope, nextTick, type EffectScope } from 'vue'
import { core } from '@/core'
import { request } from '@/platform/http'
import { storage } from '@/platform/storage'
import { useMainData } from './useMainData'

vi.mock('@/platform/http', () => ({ request: vi.fn() }))

const navs = [{ key: 'dialogs', name: '消息', url: '' }]
const arrived = vi.fn()
let scope: EffectScope

function answer(data: unknown) {
  vi.mocked(request).mockResolvedValue({ status: 200, data, headers: new Headers() })
}

function start() {
  scope = effectScope()
  const main = scope.run(() => useMainData(arrived))
  if (!main)
    throw new Error('No scope')
  return main
}

beforeEach(() => {
  arrived.mockClear()
  // The replies carry no userinfo, so the group stays the same and followMember doesn't clear the
  // cache.
  core.userinfo = { ...core.userinfo, uid: 1, groupid: 1 }
})
afterEach(() => scope.stop())

it('keeps the member’s own tabs after a new configuration has cleared the cache', async () => {
  answer({ mainnavs: navs })
  const { data, load } = start()
  await load()
  storage.set('footMainNavs', [])
  core.system = { ...core.system, releasedate: 2 }
  // The watcher runs asynchronously, so the stored tabs are written only after this tick.
  await nextTick()
  expect(data.value.mainnavs).toEqual(navs)
  expect(storage.get('footMainNavs')).toEqual(navs)
  // Once for the reply, once for the new configuration.
  expect(arrived).toHaveBeenCalledTimes(2)
})

it('retries until the server answers', async () => {
  // Must precede the load, so that the timer of its retry is a fake one.
  vi.useFakeTimers()
  vi.mocked(request).mockRejectedValue({ reason: 'network' })
  const { inited, loading, failed, load } = start()
  await load()
  expect([inited.value, loading.value, failed.value]).toEqual([false, false, true])
  answer({ mainnavs: navs })
  await vi.advanceTimersByTimeAsync(5000)
  expect([inited.value, loading.value, failed.value]).toEqual([true, false, false])
  vi.useRealTimers()
})

it('opens the step that the server requires first, without any data to show', async () => {
  answer({ redirect: 'bind/mobile' })
  vi.spyOn(core, 'navito').mockReturnValue(undefined)
  const { inited, load } = start()
  await load()
  expect(core.navito).toHaveBeenCalledWith('bind/mobile', { forceRegister: 1 }, 2)
  expect(storage.get('register_force_guard')).toBe(1)
  // The load ends before the reply is merged, so the page doesn't count as initialized.
  expect(inited.value).toBe(false)
})
