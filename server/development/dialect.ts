import type { Server } from '../base/services'
import { Hono } from 'hono'
import { Dialect } from '../site/dialect'

export const routes = ({ use }: Server) => new Hono()
  .post('/', async c => c.json({ speak: use(Dialect).choose((await c.req.json<{ speak?: string }>()).speak) }))
