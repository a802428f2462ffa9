import type { Server } from '../base/services'
import type { WatchedAdvert } from '../site/adverts'
import { Hono } from 'hono'
import { text } from '../routing'
import { Adverts } from '../site/adverts'

/** The phone's end: what the advert player would do. */
export function routes({ use }: Server) {
  const adverts = use(Adverts)
  const app = new Hono()

  app.get('/', c => c.json({ available: true }))

  app.post('/', async (c) => {
    const { adpid, userId, extra } = await c.req.json<WatchedAdvert>()
    adverts.watch({ adpid: text(adpid), userId: text(userId), extra: text(extra) })
    return c.json({ watched: true })
  })

  return app
}
