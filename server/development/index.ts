import type { HttpBindings } from '@hono/node-server'
import { Hono } from 'hono'
import { exportsIn } from '../base/exportsIn'
import { isLocalRequest } from '../base/isLocalRequest'
import type { Server } from '../base/services'

const tools = await exportsIn<(server: Server) => Hono>(new URL('.', import.meta.url), 'routes')

/** Routes for manual tests: each file here exports the `routes` below /development/ and its name. */
export function developmentRoutes(server: Server) {
  const app = new Hono<{ Bindings: Partial<HttpBindings> }>()

  app.use(async (c, next) => {
    // Pages of other sites can post forms here, but not JSON.
    const posted = c.req.method !== 'POST' || c.req.header('content-type')?.startsWith('application/json')
    if (!isLocalRequest(c) || !posted)
      return c.notFound()
    await next()
  })
  tools.forEach((routes, name) => app.route(`/${name}`, routes(server)))
  return app
}
