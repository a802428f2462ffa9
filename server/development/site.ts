import type { Server } from '../base/services'
import { Hono } from 'hono'
import { changeSite, siteOf } from '../data/site'

export const routes = ({ data }: Server) => new Hono().post('/', async (c) => {
  const { releasedate, closesystem, closetext, welcome, tabs, contactsVirtualList, adverts, loudAdverts, videosNeedRealname, addScreenshots } = { ...siteOf(data), ...await c.req.json<Partial<ReturnType<typeof siteOf>>>() }
  changeSite(data, { releasedate, closesystem, closetext, welcome, tabs, contactsVirtualList, adverts, loudAdverts, videosNeedRealname, addScreenshots })
  return c.json(siteOf(data))
})
