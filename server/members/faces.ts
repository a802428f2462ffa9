import { Hono } from 'hono'
import { text } from '../routing'
import { Tickets } from '../base/tickets'

const VALID_MILLISECONDS = 10 * 60_000

/** Stands in for the company that compares faces: it knows who passed the check of which ticket. */
export class Faces extends Tickets<{ uid: number, passed: boolean }> {
  constructor() {
    super(VALID_MILLISECONDS)
  }
}

/** The phone's end: what the camera would see. */
export function faceRoutes(faces: Faces) {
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
