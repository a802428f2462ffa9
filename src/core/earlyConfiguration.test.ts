/*
 * Counts the requests that `requestConfigurationEarly` and `init` make together, with `fetch`
 * replaced by a mock that answers every call with the same configuration. Both storages and the
 * state are emptied before each test, because the mark of a first start lies in localStorage and
 * would otherwise carry over.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { osName } from '@/platform/osName'
import { storage } from '@/platform/storage'
import { init } from './configuration'
import { requestConfigurationEarly } from './earlyConfiguration'
import { defaultSystem, initialState, state } from './state'

const configuration = { system: defaultSystem, style: {}, member: { uid: 0, groupid: 0, avatar: '', token: '' } }
const server = vi.fn(async (_address: string) => Response.json(configuration))

beforeEach(() => {
  server.mockClear()
  vi.stubGlobal('fetch', server)
  storage.clear()
  localStorage.clear()
  Object.assign(state, initialState())
  state.device = osName()
})

it.each([
  ['of a new phone', '/', ''],
  ['with a member handed over', '/?state=a%2Fb', 'a/b'],
  ['with a member handed over in the page’s own address', '/#/pages/index/index?state=ab', 'ab'],
])('requests the configuration once at the start %s', async (_, address, handOver) => {
  // With the token behind "#" the early call skips its request, so the one request counted comes
  // from `init`.
  history.replaceState(null, '', address)
  requestConfigurationEarly()
  await init(handOver)
  expect(server).toHaveBeenCalledOnce()
  expect(new URL(server.mock.calls[0]?.[0] ?? '').searchParams.get('state') ?? '').toBe(handOver)
  expect(state.inited).toBe(true)
})

it('requests nothing at later starts, and ignores an expired reply', async () => {
  vi.useFakeTimers()
  history.replaceState(null, '', '/')
  requestConfigurationEarly()
  // The second early call finds the mark of the first and no token in the address, so the count
  // stays at one. After these 60 seconds `init` no longer takes the early reply and asks again.
  vi.advanceTimersByTime(60_000)
  requestConfigurationEarly()
  expect(server).toHaveBeenCalledOnce()
  await init()
  expect(server).toHaveBeenCalledTimes(2)
  vi.useRealTimers()
})
