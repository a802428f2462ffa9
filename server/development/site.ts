/*
 * Merges a posted JSON object into the site's settings and answers with the result.
 */
import { Hono } from 'hono'
import type { Server } from '../base/services'
import { changeSite, siteOf } from '../data/site'

type Site = ReturnType<typeof siteOf>

/** Changes the given settings of the site. */
export const routes = ({ data }: Server) => new Hono().post('/', async (c) => {
  const known: Site = siteOf(data)
  const given = await c.req.json<Partial<Site>>()
  // Names that the site doesn't have, and `id`, are dropped without an error.
  changeSite(data, Object.fromEntries(Object.entries(given).filter(([name]) => name !== 'id' && Object.hasOwn(known, name))))
  return c.json(siteOf(data))
})
