/*
 * Tools around verifying a member's name: the root path decides on the request, `/document`
 * prepares what the card reader will report, and `/risk` demands a face check.
 */
import type { Server } from '../base/services'
import { requiredFaceChecks } from '../data/identities'
import { IdCardReader } from '../members/idCardReader'
import { decideIdentity, needsFaceCheck, realNameInfo } from '../members/identities'
import { text, whole } from '../routing'
import { decisionRoute } from './decisions'

const decided = decisionRoute((data, { uid, passed, note }) => {
  decideIdentity(data, uid, passed, note)
  return realNameInfo(data, uid).verify
})

/**
 * `decided(server)` creates a new Hono app, so the other two routes can be chained to it.
 */
export const routes = (server: Server) => decided(server)
  /** Sets the name and number that the next photos of the member's document show. */
  .post('/document', async (c) => {
    const { uid, name, idcard } = await c.req.json<Record<string, unknown>>()
    server.use(IdCardReader).set(whole(uid), { name: text(name), idcard: text(idcard) })
    return c.json(server.use(IdCardReader).get(whole(uid)))
  })
  /** Requires a face check of the member. */
  .post('/risk', async (c) => {
    const { uid } = await c.req.json<{ uid: number }>()
    // Skipped for a member who already needs a check; the reply is the same either way.
    if (!needsFaceCheck(server.data, whole(uid)))
      server.data.add(requiredFaceChecks, { uid: whole(uid) })
    return c.json({ uid })
  })
