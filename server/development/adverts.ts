import { Hono } from 'hono'
import type { Server } from '../base/services'
import { settleClaim } from '../rewards/contributions'
import type { VideoReport } from '../rewards/videos'
import { reportVideo } from '../rewards/videos'
import { text, whole } from '../routing'

/** Simulates the advert service, which reports every video that a member has watched to the end. */
export function simulation({ data }: Server) {
  const app = new Hono()

  app.get('/', c => c.json({ available: true }))

  app.post('/', async (c) => {
    const { adpid, userId, extra } = await c.req.json<VideoReport>()
    await data.whenFree(() => {
      reportVideo(data, { adpid: text(adpid), userId: text(userId), extra: text(extra) })
      settleClaim(data, whole(userId), text(extra))
    })
    return c.json({ watched: true })
  })

  return app
}
