/*
 * Runs `openSocket` against a real WebSocket server on a free local port, to compare what the
 * handlers are told with what the other side receives.
 */
import { once } from 'node:events'
import type { AddressInfo } from 'node:net'
import { expect, it, vi } from 'vitest'
import { WebSocket as NodeSocket, WebSocketServer } from 'ws'
import { openSocket } from './socket'

it('reports a close at once, with the code asked for, and only once', async () => {
  vi.stubGlobal('WebSocket', NodeSocket)
  const server = new WebSocketServer({ port: 0 })
  await once(server, 'listening')
  const arrived = once(server, 'connection')
  const onOpen = vi.fn()
  const onClose = vi.fn()
  const socket = openSocket(`ws://127.0.0.1:${(server.address() as AddressInfo).port}`, { onOpen, onClose })
  expect(socket.send('too early')).toBe(false)
  await vi.waitFor(() => expect(onOpen).toHaveBeenCalled())
  const [peer] = await arrived as [NodeSocket]
  const closed = once(peer, 'close')
  // 1006 goes over the wire as 4000 + 6. The reason takes 180 bytes, 3 per character, so 41
  // characters are sent, while `onClose` gets all 60.
  socket.close(1006, '心'.repeat(60))
  expect(onClose).toHaveBeenCalledExactlyOnceWith({ code: 1006, reason: '心'.repeat(60) })
  expect((await closed)[0]).toBe(4006)
  await new Promise(resolve => server.close(resolve))
  expect(onClose).toHaveBeenCalledOnce()
})
