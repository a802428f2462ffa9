/*
 * Pushes a given event to a member and reports whether that member is online, for trying out how
 * the app reacts.
 */
import { Hono } from 'hono'
import type { SocketEvent } from '../base/outbox'
import type { Server } from '../base/services'
import { whole } from '../routing'

/** Sends an event over a member's socket. */
export const routes = ({ data }: Server) => new Hono().post('/', async (c) => {
  const { uid, event } = await c.req.json<{ uid: number, event: SocketEvent }>()
  data.push(whole(uid), event)
  return c.json({ online: data.isOnline(whole(uid)) })
})
