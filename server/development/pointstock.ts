import { Hono } from 'hono'
import type { Server } from '../base/services'
import { findGroup } from '../data/groups'
import { addStock } from '../groups/points'
import { whole } from '../routing'

interface Stock {
  gid: number
  type: 'credit1' | 'credit2'
  num: number
}

/** Lets a founder offer flow tickets or yuan that the group's members can exchange their points for. */
export const routes = ({ data }: Server) => new Hono().post('/', async (c) => {
  const { gid, type, num } = await c.req.json<Stock>()
  const group = findGroup(data, whole(gid))
  if (!group || (type !== 'credit1' && type !== 'credit2') || whole(num) < 1)
    return c.notFound()
  data.transaction(() => addStock(data, group, type, whole(num) * 100))
  return c.json({ gid, type, num })
})
