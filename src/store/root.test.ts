/*
 * Checks the root store's unread count, account notifications and subscription cache, with the
 * server request and the icon badge replaced by mocks. Each test gets a new Pinia, so no count or
 * cached subscription carries over.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import { get } from '@/core/requests'
import { setBadge } from '@/platform/device'
import { onAccountChange, useRootStore } from './root'

vi.mock('@/core/requests', () => ({ get: vi.fn() }))
vi.mock('@/platform/device', () => ({ setBadge: vi.fn() }))

const user = { uid: 7, groupid: 1, avatar: '', token: 't' }

beforeEach(() => {
  vi.clearAllMocks()
  setActivePinia(createPinia())
})

it('counts unread messages on the icon, never below zero', () => {
  const store = useRootStore()
  store.getnewmsg()
  store.readmsg()
  store.readmsg()
  expect(store.newMsg).toBe(0)
  store.setnewmsg(4)
  store.readmsg(true)
  // One badge call for each action: 1 after the new message, 0 for both reads, then 4, and 0 when
  // all are read.
  expect(vi.mocked(setBadge).mock.calls.flat()).toEqual([1, 0, 0, 4, 0])
})

it('notifies other stores of sign-in and sign-out', () => {
  const heard: number[] = []
  const stop = onAccountChange(uid => heard.push(uid))
  const store = useRootStore()
  store.login(user)
  store.logout()
  stop()
  // `stop` has ended the listening, so this sign-in must not appear in `heard`.
  store.login(user)
  expect(heard).toEqual([7, 0])
})

it('caches the subscription for five minutes', async () => {
  // Here the subscription is wrapped in `message`; the last test sends it at the top level. The
  // store accepts both.
  vi.mocked(get).mockResolvedValue({ message: { subscription: { status: 1 } } })
  const store = useRootStore()
  expect((await store.refreshBotSub()).subscription).toEqual({ status: 1 })
  await store.refreshBotSub()
  expect(get).toHaveBeenCalledTimes(1)
  await store.refreshBotSub({ force: true })
  expect(get).toHaveBeenCalledTimes(2)
})

it('ignores a subscription that arrives after the sign-out', async () => {
  let answer = (_: unknown) => {}
  // The promise hands out its `resolve`, so the test can answer after the sign-out.
  vi.mocked(get).mockReturnValue(new Promise(resolve => answer = resolve))
  const store = useRootStore()
  store.login(user)
  const refreshed = store.refreshBotSub()
  store.logout()
  answer({ subscription: { status: 1 } })
  await refreshed
  // Still 0, so the late answer wasn't stored as the signed-out member's record.
  expect(store.botSubInfo.fetchedAt).toBe(0)
})
