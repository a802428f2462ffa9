import { Hono } from 'hono'
import type { Server } from '../base/services'
import { text } from '../routing'
import { Dialect } from '../site/dialect'

/** Switches the dialect of a running server. */
export const routes = ({ use }: Server) => new Hono()
  .post('/', async c => c.json({ dialect: use(Dialect).choose(text((await c.req.json<{ dialect?: string }>()).dialect)) }))
