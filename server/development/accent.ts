/*
 * Passes the posted `speak` to the `Accent` service and returns what it answers.
 */
import type { Server } from '../base/services'
import { Hono } from 'hono'
import { Accent } from '../site/accent'

export const routes = ({ use }: Server) => new Hono()
  .post('/', async c => c.json({ speak: use(Accent).speak((await c.req.json<{ speak?: string }>()).speak) }))
