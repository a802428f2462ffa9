import type { Server } from '../base/services'
import { Hono } from 'hono'
import { FaceChecks } from '../members/faceChecks'
import { text } from '../routing'

/** The phone's end: what the camera would see. */
export function routes({ use }: Server) {
  const faces = use(FaceChecks)
  const app = new Hono()

  app.post('/', async (c) => {
    const { certifyId, passed } = await c.req.json<{ certifyId: string, passed: boolean }>()
    const ticket = faces.look(text(certifyId))
    if (!ticket)
      return c.notFound()
    ticket.passed = Boolean(passed)
    return c.json({ certifyId })
  })

  return app
}
