/*
 * Records the outcome of a simulated face check on the ticket that belongs to `certifyId`.
 */
import { Hono } from 'hono'
import type { Server } from '../base/services'
import { FaceChecks } from '../members/faceChecks'
import { text } from '../routing'

/** Simulates the face check of a phone: { certifyId, passed }. */
export function simulation({ use }: Server) {
  const faces = use(FaceChecks)
  const app = new Hono()

  app.post('/', async (c) => {
    const { certifyId, passed } = await c.req.json<{ certifyId: string, passed: boolean }>()
    const ticket = faces.peek(text(certifyId))
    if (!ticket)
      return c.notFound()
    // Nothing is handed back to `FaceChecks`, so this relies on `peek` returning the stored ticket
    // and not a copy.
    ticket.passed = Boolean(passed)
    return c.json({ certifyId })
  })

  return app
}
