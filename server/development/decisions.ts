import { Hono } from 'hono'
import type { Data } from '../base/database'
import type { Server } from '../base/services'
import { text, whole } from '../routing'

interface Decision {
  uid: number
  passed: boolean
  note: string
}

/** A route for an administrator's decision on a member's request: { uid, passed, note }. */
export function decisionRoute(decide: (data: Data, decision: Decision) => unknown) {
  return ({ data }: Server) => new Hono().post('/', async (c) => {
    const { uid, passed, note } = await c.req.json<Decision>()
    const decided = data.transaction(() => decide(data, { uid: whole(uid), passed: Boolean(passed), note: text(note) }))
    return decided ? c.json(decided) : c.notFound()
  })
}
