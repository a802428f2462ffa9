/*
 * Makes a chosen route misbehave, or switches the answers to the socket's heartbeats on and off,
 * through the `Faults` of the running server.
 */
import { Hono } from 'hono'
import { Faults } from '../base/faults'
import type { Server } from '../base/services'
import { routeName, text } from '../routing'

export const routes = ({ use }: Server) => new Hono()
  .post('/', async (c) => {
    // Everything besides `route` is the fault, so a body with only a route sets an empty one.
    const { route, ...fault } = await c.req.json<{ route: string, delay?: number, broken?: boolean, lost?: boolean, reply?: unknown }>()
    use(Faults).set(routeName(text(route)), fault)
    return c.json({ route, fault })
  })
  /** Whether the socket answers heartbeats: { answers }. */
  .post('/heartbeat', async (c) => {
    const faults = use(Faults)
    faults.heartbeat = Boolean((await c.req.json<{ answers: boolean }>()).answers)
    return c.json({ answers: faults.heartbeat })
  })
