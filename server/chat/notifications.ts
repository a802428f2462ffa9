import type { Data } from '../base/database'
import { Hono } from 'hono'
import { streamSSE } from 'hono/streaming'
import { sessions } from '../data/sessions'
import { text, whole } from '../routing'

type Payload = Record<string, unknown>

/**
 * Stands in for the push service of phones. What a notification carries waits until the phone that it is for
 * opens its stream, as a tap on a notification opens the app.
 */
class Notifications {
  private readonly waiting = new Map<string, Payload[]>()
  private readonly phones = new Map<string, (payload: Payload) => void>()

  send(clientid: string, payload: Payload) {
    const phone = this.phones.get(clientid)
    if (phone)
      phone(payload)
    else
      this.waiting.set(clientid, [...this.waiting.get(clientid) ?? [], payload])
  }

  /** Returns what ends the stream. */
  open(clientid: string, phone: (payload: Payload) => void): () => void {
    this.phones.set(clientid, phone)
    this.waiting.get(clientid)?.forEach(phone)
    this.waiting.delete(clientid)
    return () => {
      if (this.phones.get(clientid) === phone)
        this.phones.delete(clientid)
    }
  }
}

export function notificationRoutes(data: Data) {
  const notifications = new Notifications()
  const app = new Hono()

  /** As if the member tapped a notification: { uid, payload }. */
  app.post('/notification', async (c) => {
    const { uid, payload } = await c.req.json<{ uid: number, payload: Payload }>()
    const clientid = data.find(sessions, { uid: whole(uid), ended: '' })?.clientid
    if (!clientid)
      return c.json({ message: 'This member has no registered phone' }, 404)
    notifications.send(clientid, payload)
    return c.json({ clientid })
  })

  /** The phone's end, an event stream: each message is the payload of a tapped notification. */
  app.get('/notifications', c => streamSSE(c, (stream) => {
    const close = notifications.open(text(c.req.query('clientid')), payload => void stream.writeSSE({ data: JSON.stringify(payload) }))
    return new Promise<void>(resolve => stream.onAbort(() => {
      close()
      resolve()
    }))
  }))

  return app
}
