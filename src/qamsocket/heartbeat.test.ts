// @vitest-environment node
import { expect, it, vi } from 'vitest'
import { client } from './client'
import { heard, heardFirst, heartbeatGuard } from './heartbeat'
import { Logout, Send } from './sending'

vi.mock('@/core/state', () => ({ state: { appshowing: true } }))
vi.mock('./client', () => ({ client: { Connected: true, Heartbeat: true, SocketType: 'local', UserSign: 'a' }, logs: () => {} }))
vi.mock('./sending', () => ({ Send: vi.fn(), Logout: vi.fn() }))

function connect() {
  client.Heartbeat = true
  heardFirst(50)
  heartbeatGuard('a')
}

it.each([
  ['takes 4 s for each heartbeat', 4000],
  ['answers every 15 s, whenever it is asked', undefined],
])('keeps the connection to a server that %s, after a few mistakes', (_, delay) => {
  vi.useFakeTimers()
  vi.mocked(Logout).mockReset().mockImplementation(() => { setTimeout(connect, 2000) })
  const answer = () => {
    client.Heartbeat = true
    heard(true)
  }
  vi.mocked(Send).mockImplementation(() => { if (delay) setTimeout(answer, delay) })
  connect()
  for (let second = 1; second < 300; second++) {
    vi.advanceTimersByTime(1000)
    if (!delay && second % 15 === 0)
      answer()
    if (second === 100)
      vi.mocked(Logout).mockClear()
  }
  expect(Logout).not.toHaveBeenCalled()
})
