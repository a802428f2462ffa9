/*
 * Opens a page that uses the composable, with `forceRegister` in its query and spies in place of
 * the core's calls, so that each test chooses what `appmain` answers. The checks read the recorded
 * navigation, the stored guard and the message shown on going back.
 */
import { enableAutoUnmount, flushPromises } from '@vue/test-utils'
import { afterEach, expect, it, vi } from 'vitest'
import { ref } from 'vue'
import { core } from '@/core'
import { goBack, onShow } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { openTestPage } from '@/platform/testing'
import { hideToast, ui } from '@/platform/ui'
import { useForcedStep } from './useForcedStep'

/**
 * Shared by the tests; only the last one sets it to true, so the others run with the step still
 * open.
 */
const done = ref(false)
const path = 'pages/bind/mobile'

function openStep(appmain: unknown, query = { forceRegister: '1' }) {
  // The guard is set beforehand, so `undefined` at the end proves that it was removed, and 1 that
  // it was kept.
  storage.set('register_force_guard', 1)
  vi.spyOn(core, 'get').mockResolvedValue(appmain)
  vi.spyOn(core, 'navito').mockReturnValue(undefined)
  vi.spyOn(core, 'logout').mockReturnValue(true)
  const setup = () => {
    const { syncForceRegister } = useForcedStep({ route: 'bind/mobile', isDone: () => done.value, reason: '请先绑定手机号' })
    onShow(syncForceRegister)
    return () => undefined
  }
  return openTestPage({ setup }, query, { path })
}

enableAutoUnmount(afterEach)

/**
 * The message is the sign of a lock, so one left from before must be hidden first.
 */
async function isLocked(): Promise<boolean> {
  hideToast()
  await goBack()
  return ui.toast?.text === '请先绑定手机号'
}

it.each([
  ['stays while the server waits for it', { redirect: 'bind/mobile' }, [], 1],
  ['gives way to another step', { redirect: 'bind/account' }, [['bind/account', { forceRegister: 1 }, 2]], 1],
  ['goes home when nothing is left', {}, [['index/index', {}, 2]], undefined],
])('%s', async (_, appmain, moves, guard) => {
  await openStep(appmain)
  await flushPromises()
  expect(vi.mocked(core.navito).mock.calls).toEqual(moves)
  expect(storage.get('register_force_guard')).toBe(guard)
})

// The step is still not done here: going back works because the refusal resets `forceRegister`.
it('signs the member out when the server refuses, and then allows going back', async () => {
  await openStep({ message: '账号异常', type: 'error' })
  await flushPromises()
  expect(core.logout).toHaveBeenCalledOnce()
  expect(await isLocked()).toBe(false)
})

it('prevents going back until the step is done', async () => {
  await openStep({ redirect: 'bind/mobile' })
  expect(await isLocked()).toBe(true)
  done.value = true
  expect(await isLocked()).toBe(false)
})
