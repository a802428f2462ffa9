import type { OrvaneServer } from '../app'
import type { SocketEvent } from '../base/outbox'
import type { Context } from 'hono'
import type { HttpBindings } from '@hono/node-server'
import { setTimeout as sleep } from 'node:timers/promises'
import { Hono } from 'hono'
import { advertRoutes } from '../site/adverts'
import { computerRoutes } from '../signIn/computers'
import { members } from '../data/members'
import { changeSite, siteOf } from '../data/site'
import { faceRoutes } from '../members/faces'
import { identityRoutes } from '../members/identities'
import { notificationRoutes } from '../chat/notifications'
import { paymentRoutes } from '../money/payments'
import { providerRoutes } from '../signIn/signInProviders'
import { routeName, text, whole } from '../routing'
import { withdrawalRoutes } from '../money/withdrawals'

interface Fault {
  /** milliseconds before the route answers */
  delay?: number
  /** the connection breaks instead of an answer */
  broken?: boolean
  /** the route does its work, but its answer never arrives */
  lost?: boolean
  /** the answer instead of the route's own */
  reply?: unknown
}

/** Troubles that somebody asked for, to see how the app bears them. */
export class Faults {
  private readonly routes = new Map<string, Fault>()
  /** whether the socket answers heartbeats */
  heartbeat = true

  /** Without a fault, the route works again. */
  set(route: string, fault: Fault = {}) {
    if (Object.keys(fault).length)
      this.routes.set(routeName(route), fault)
    else
      this.routes.delete(routeName(route))
  }

  /** Waits as told, and returns what is to go wrong. */
  async meet(route: string): Promise<Fault | undefined> {
    const fault = this.routes.get(route)
    if (fault?.delay)
      await sleep(fault.delay)
    return fault
  }
}

const localAddresses = ['127.0.0.1', '::1', '::ffff:127.0.0.1']
const localNames = ['localhost', '127.0.0.1', '[::1]']

/** Only programs of this machine: no other host, no proxy, and no web page under a foreign name. */
export function isLocal(c: Context<{ Bindings: Partial<HttpBindings> }>): boolean {
  const address = c.env?.incoming?.socket.remoteAddress
  return (!address || localAddresses.includes(address))
    && !c.req.header('x-forwarded-for')
    && localNames.includes(new URL(c.req.url).hostname)
}

export function developmentRoutes(server: OrvaneServer) {
  const { data, faults, codes, sliders } = server
  const app = new Hono<{ Bindings: Partial<HttpBindings> }>()

  app.use(async (c, next) => {
    // A page of another site can post forms, but not JSON.
    const posted = c.req.method !== 'POST' || c.req.header('content-type')?.startsWith('application/json')
    if (!isLocal(c) || !posted)
      return c.notFound()
    await next()
  })

  app.route('/', notificationRoutes(data))
  app.route('/adverts', advertRoutes(server.adverts))
  app.route('/payments', paymentRoutes(server.payments))
  app.route('/face', faceRoutes(server.faces))
  app.route('/identity', identityRoutes(data))
  app.route('/withdrawal', withdrawalRoutes(data))
  app.route('/pc', computerRoutes(server.computers))
  app.route('/providers', providerRoutes(server.providers))
  app.get('/codes', c => c.json(codes.latest()))
  app.get('/slider', c => c.json({ left: sliders.latest() }))
  app.get('/online', c => c.json([...data.outbox.connections].map(connection => connection.uid)))

  app.post('/fault', async (c) => {
    const { route, ...fault } = await c.req.json<Fault & { route: string }>()
    faults.set(text(route), fault)
    return c.json({ route, fault })
  })

  app.post('/heartbeat', async (c) => {
    faults.heartbeat = Boolean((await c.req.json<{ answers: boolean }>()).answers)
    return c.json({ answers: faults.heartbeat })
  })

  app.post('/site', async (c) => {
    const { releasedate, closesystem, closetext, welcome, tabs } = { ...siteOf(data), ...await c.req.json<Partial<ReturnType<typeof siteOf>>>() }
    changeSite(data, { releasedate, closesystem, closetext, welcome, tabs })
    return c.json(siteOf(data))
  })

  /** An address that opens the app with this member signed in. */
  app.post('/signin', async (c) => {
    const { uid } = await c.req.json<{ uid: number }>()
    return c.json({ url: `${new URL(c.req.url).origin}/?state=${server.handOvers.issue(whole(uid))}` })
  })

  /** As if an administrator turned the member's wish to leave down. */
  app.post('/stay', async (c) => {
    const { uid } = await c.req.json<{ uid: number }>()
    data.change(members, { uid: whole(uid) }, { cancellation: '' })
    return c.json({ uid })
  })

  app.post('/push', async (c) => {
    const { uid, event } = await c.req.json<{ uid: number, event: SocketEvent }>()
    data.push(whole(uid), event)
    return c.json({ online: data.isOnline(whole(uid)) })
  })

  return app
}
