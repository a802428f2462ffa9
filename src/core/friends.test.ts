/*
 * Follows the friend list from a mocked HTTP reply through the shared request to the state, the
 * cache and the `SyncFriendList` event. The module remembers a running request between calls, so
 * each test starts by discarding it, along with the storage and the toast.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { on } from '@/platform/events'
import { request as send } from '@/platform/http'
import { storage } from '@/platform/storage'
import { hideToast, ui } from '@/platform/ui'
import { initFriends, invalidateFriendRequest } from './friends'
import { state } from './state'

vi.mock('@/platform/http', () => ({ request: vi.fn(), uploadFile: vi.fn() }))

const reply = (data: unknown) => ({ status: 200, data, headers: new Headers() })
const heard = vi.fn()
// Registered once for all tests; clearing the mocks forgets the calls but leaves the listener in
// place.
on('SyncFriendList', heard)

beforeEach(() => {
  vi.clearAllMocks()
  storage.clear()
  hideToast()
  state.userinfo = { uid: 7, groupid: 1, avatar: '', token: 't' }
  invalidateFriendRequest()
})

it('shares one request between concurrent calls', async () => {
  const groups = [{ list: [{ fuid: 3 }, { fuid: 5 }] }, { list: [{ fuid: 8 }] }]
  vi.mocked(send).mockResolvedValue(reply({ data: groups, totals: 3 }))
  const [first, second] = await Promise.all([initFriends(), initFriends()])
  expect(first).toEqual({ list: groups, totals: 3, uids: [3, 5, 8] })
  // The same object, since both callers were given one promise.
  expect(second).toBe(first)
  expect(send).toHaveBeenCalledTimes(1)
  expect(heard).toHaveBeenCalledExactlyOnceWith(first)
  expect(state.userFriendUids).toEqual([3, 5, 8])
  expect(storage.get('CoreFriends7_1')).toEqual(first)

  // The finished request is no longer shared, so this call asks again. An empty list removes the
  // cached entry instead of storing an empty one.
  vi.mocked(send).mockResolvedValue(reply({ data: [], totals: 0 }))
  await initFriends()
  expect(storage.keys()).not.toContain('CoreFriends7_1')
  expect(state.userFriendUids).toEqual([])
})

it('discards the reply for a member who has signed out', async () => {
  vi.mocked(send).mockResolvedValue(reply({ data: [{ list: [{ fuid: 3 }] }] }))
  const old = initFriends()
  // The member changes while the first request is still open. The next call sees uid 7 on the
  // running request, drops it and sends its own for uid 9.
  state.userinfo = { ...state.userinfo, uid: 9 }
  const current = initFriends()
  expect(await old).toBeUndefined()
  expect((await current)?.uids).toEqual([3])
  expect(heard).toHaveBeenCalledTimes(1)
  // The reply for uid 7 was neither cached nor announced.
  expect(storage.keys()).toEqual(['CoreFriends9_1'])
})

it('shows a failure once and requests the list again the next time', async () => {
  vi.mocked(send).mockRejectedValueOnce({ reason: 'network' })
  expect(await Promise.all([initFriends(), initFriends()])).toEqual([undefined, undefined])
  expect(ui.toast?.text).toBe('网络链接失败')
  // An answer with a message and type "error" arrives normally but is no friend list, so its
  // message is shown and nothing is published.
  vi.mocked(send).mockResolvedValue(reply({ message: '不行', type: 'error' }))
  expect(await initFriends()).toBeUndefined()
  expect(ui.toast?.text).toBe('不行')
  expect(heard).not.toHaveBeenCalled()
})
