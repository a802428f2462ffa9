import type { Server } from '../base/services'
import { faceDuties } from '../data/identities'
import { decide, mustShowFace, realNameInfo } from '../members/identities'
import { whole } from '../routing'
import { decisions } from './decisions'

const decided = decisions((data, { uid, passed, note }) => {
  decide(data, uid, passed, note)
  return realNameInfo(data, uid).verify
})

export const routes = (server: Server) => decided(server)
  /** From now on the member must show their face. */
  .post('/risk', async (c) => {
    const { uid } = await c.req.json<{ uid: number }>()
    if (!mustShowFace(server.data, whole(uid)))
      server.data.add(faceDuties, { uid: whole(uid) })
    return c.json({ uid })
  })
