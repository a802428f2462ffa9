import { Hono } from 'hono'
import { streamSSE } from 'hono/streaming'
import type { Server } from '../base/services'
import type { Payload } from '../chat/notifications'
import { Notifications } from '../chat/notifications'
import { sessions } from '../data/sessions'
import { text, whole } from '../routing'

/** Simulates that the member taps a notification: { uid, payload }. */
export const routes = ({ data, use }: Server) => new Hono().post('/', async (c) => {
  const { uid, payload } = await c.req.json<{ uid: number, payload: Payload }>()
  const clientid = data.find(sessions, { uid: whole(uid), ended: '' })?.clientid
  if (!clientid)
    return c.json({ message: 'This member has no registered phone' }, 404)
  use(Notifications).send(clientid, payload)
  return c.json({ clientid })
})

/** The event stream that the phone listens to: each message is the payload of a tapped notification. */
export const simulation = ({ use }: Server) => new Hono().get('/', c => streamSSE(c, (stream) => {
  const close = use(Notifications).open(text(c.req.query('clientid')), payload => void stream.writeSSE({ data: JSON.stringify(payload) }))
  return new Promise<void>(resolve => stream.onAbort(() => {
    close()
    resolve()
  }))
}))
