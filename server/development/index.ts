import type { HttpBindings } from '@hono/node-server'
import { Hono } from 'hono'
import { exportsIn } from '../base/exportsIn'
import { isLocalRequest } from '../base/isLocalRequest'
import type { Server } from '../base/services'

const exported = (name: string) => exportsIn<(server: Server) => Hono>(new URL('.', import.meta.url), name)
const simulations = await exported('simulation')
const tools = await exported('routes')

/**
 * Each file here serves /development/ and its name: with its `simulation` of a service that the app calls, or with the
 * `routes` of a tool for manual tests.
 */
export function developmentRoutes(server: Server, withTools = false) {
  const app = new Hono<{ Bindings: Partial<HttpBindings> }>()

  app.use(async (c, next) => {
    // Pages of other sites can post forms here, but not JSON.
    const posted = c.req.method !== 'POST' || c.req.header('content-type')?.startsWith('application/json')
    if (!isLocalRequest(c) || !posted)
      return c.notFound()
    await next()
  })
  for (const [name, routes] of [...simulations, ...withTools ? tools : []])
    app.route(`/${name}`, routes(server))
  return app
}
