// @vitest-environment node
import { expect, it, vi } from 'vitest'
import type { SocketHandlers } from '@/platform/socket'
import { client } from './client'
import { heard, heardFirst, heartbeatGuard } from './heartbeat'
import { Logout, Send } from './sending'

/** ms in which a new connection opens */
let openingTime: number

// A connection that needs as long as the timeout or longer never opens: with `openingTime` 9000
// and a timeout of 7000, `onOpen` isn't called.
vi.mock('@/platform/socket', () => ({
  openSocket(_: string, { onOpen }: SocketHandlers, timeout: number) {
    const opening = openingTime < timeout ? setTimeout(() => onOpen?.(), openingTime) : undefined
    return { release: () => clearTimeout(opening), close: () => {} }
  },
}))
vi.mock('@/core/state', () => ({ state: { appshowing: true } }))
vi.mock('./client', () => ({ client: { Connected: true, Heartbeat: true, SocketType: 'local', UserSign: 'a', options: {} }, logs: () => {} }))
vi.mock('./sending', () => ({ Send: vi.fn(), Logout: vi.fn() }))

/**
 * Same order as after a real handshake: first the 50 ms that it took, then the guard.
 */
function connect() {
  client.Heartbeat = true
  heardFirst(50)
  heartbeatGuard('a')
}

function answer() {
  client.Heartbeat = true
  heard(true)
}

// Opening takes 9 s here, so replacing the connection would gain nothing, even with answers after
// 30 s.
it.each([9, 30])('keeps the connection on a line that now takes %i s for an answer, where a new one would be no better', (seconds) => {
  vi.useFakeTimers()
  openingTime = 9000
  vi.mocked(Logout).mockReset()
  vi.mocked(Send).mockImplementation(() => { setTimeout(answer, seconds * 1000) })
  connect()
  vi.advanceTimersByTime(100_000)
  expect(Logout).not.toHaveBeenCalled()
  // Nothing is checked after this; quick answers follow so that the next case doesn't start right
  // after a slow line.
  vi.mocked(Send).mockImplementation(() => { setTimeout(answer, 50) })
  vi.advanceTimersByTime(20_000)
})

it('notices each of several dead connections as soon as the first', () => {
  vi.useFakeTimers()
  openingTime = 50
  // Each round answers within 50 ms for 14 s and then falls silent. `Logout` must follow within 8
  // s in the fifth round as in the first, so earlier deaths must not make the guard more patient.
  for (let death = 1; death <= 5; death++) {
    vi.mocked(Logout).mockReset()
    vi.mocked(Send).mockImplementation(() => { setTimeout(answer, 50) })
    connect()
    vi.advanceTimersByTime(14_000)
    vi.mocked(Send).mockReset()
    vi.advanceTimersByTime(8000)
    expect(Logout).toHaveBeenCalledOnce()
  }
})

it.each([
  ['takes 4 s for each heartbeat', 4000],
  ['answers every 15 s, whenever it is asked', undefined],
])('keeps the connection to a server that %s, after a few mistakes', (_, delay) => {
  vi.useFakeTimers()
  openingTime = 50
  // A logout leads to a new connection 2 s later, so the test goes on after a mistaken one.
  vi.mocked(Logout).mockReset().mockImplementation(() => { setTimeout(connect, 2000) })
  vi.mocked(Send).mockImplementation(() => { if (delay) setTimeout(answer, delay) })
  connect()
  for (let second = 1; second < 300; second++) {
    vi.advanceTimersByTime(1000)
    // Without a delay `Send` gets no reply; answers come at seconds 15, 30, 45 and so on, whatever
    // was sent.
    if (!delay && second % 15 === 0)
      answer()
    // Forgets the logouts of the first 100 s but keeps the reconnecting implementation. From then
    // on none is allowed.
    if (second === 100)
      vi.mocked(Logout).mockClear()
  }
  expect(Logout).not.toHaveBeenCalled()
})
