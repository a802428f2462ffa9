/*
 * Runs the messaging transport against a fake SDK whose client stores its listeners in a map and
 * sends through a mock. The tests open the transport, wait for the listeners, and then deliver
 * messages or refuse a send.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { get } from '@/core/requests'
import { type ImEvents, type ImMessage, openMessaging, sendMessage } from './messaging'

vi.mock('@/core/requests', () => ({ get: vi.fn() }))

const handlers = { onEvent: vi.fn(), onError: vi.fn(), onKickedOut: vi.fn(), onReady: vi.fn() }
const send = vi.fn<(message: ImMessage) => Promise<unknown>>()
const listeners = new Map<string, (payload: never) => void>()

function deliver(messages: ImEvents['received']) {
  listeners.get('received')?.(messages as never)
}

function open() {
  return openMessaging('app', { userID: 'u', userSig: 's' }, handlers, async () => ({
    create: () => ({
      setLogLevel: () => {},
      on: (event, handler) => listeners.set(event, handler),
      login: async () => {},
      logout: async () => {},
      send,
    }),
  }))
}

beforeEach(() => {
  // Also drops the mocked results, so a refusal set up by one row doesn't reach the next test.
  vi.resetAllMocks()
  listeners.clear()
})

it('passes on every message of a received list, until it is released', async () => {
  const transport = open()
  // `openMessaging` returns before the SDK is loaded. Delivering earlier would find no listener
  // and pass on nothing.
  await vi.waitFor(() => expect(listeners.size).toBeGreaterThan(0))
  const messages = [{ payload: { text: '{"type":"a"}' } }, { payload: { text: 'no event' } }, { payload: { text: '{"type":"b"}' } }]
  deliver(messages)
  expect(handlers.onEvent.mock.calls).toEqual([[{ type: 'a' }], [{ type: 'b' }]])
  // The fake SDK still calls its listener after this, but the transport drops the messages, so the
  // count stays at 2.
  transport.release()
  deliver(messages)
  expect(handlers.onEvent).toHaveBeenCalledTimes(2)
})

// The columns are the refusal code, the event, the repair routes asked and the number of sends.
// Code 10007 is repaired only for the type `dialog`, so the `Typing` row is sent once.
it.each([
  [10015, { dialogid: 9 }, ['group/timbuild'], 2],
  [10007, { type: 'dialog', dialogid: 9 }, ['group/timjoin'], 2],
  [10007, { type: 'Typing', dialogid: 9 }, [], 1],
  [20001, { type: 'dialog', dialogid: 9 }, [], 1],
])('after refusal %i of %j asks %j and sends %i times in all', async (code, event, routes, times) => {
  open()
  await vi.waitFor(() => expect(listeners.size).toBeGreaterThan(0))
  // Refuses every send, so the one after a successful repair fails too and its error reaches the
  // caller.
  send.mockRejectedValue({ code })
  vi.mocked(get).mockResolvedValue({ type: 'success' })
  await expect(sendMessage({ to: '9', conversationType: 'group', payload: { text: JSON.stringify(event) } })).rejects.toEqual({ code })
  expect(vi.mocked(get).mock.calls.map(([route]) => route)).toEqual(routes)
  expect(send).toHaveBeenCalledTimes(times)
})
