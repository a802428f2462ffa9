import { Hono } from 'hono'
import { text } from '../routing'

interface WatchedAdvert {
  /** the advert unit */
  adpid: string
  userId: string
  extra: string
}

/** Stands in for the advert service, which tells this server about every video that was watched to the end. */
export class Adverts {
  private readonly listeners: ((watched: WatchedAdvert) => void)[] = []

  onWatched(listener: (watched: WatchedAdvert) => void) {
    this.listeners.push(listener)
  }

  watch(watched: WatchedAdvert) {
    this.listeners.forEach(listener => listener(watched))
  }
}

/** The phone's end: what the advert player would do. */
export function advertRoutes(adverts: Adverts) {
  const app = new Hono()

  app.get('/', c => c.json({ available: true }))

  app.post('/', async (c) => {
    const { adpid, userId, extra } = await c.req.json<WatchedAdvert>()
    adverts.watch({ adpid: text(adpid), userId: text(userId), extra: text(extra) })
    return c.json({ watched: true })
  })

  return app
}
