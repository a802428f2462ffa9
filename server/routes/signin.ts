import type { Routes } from '../routing'
import { sql } from 'drizzle-orm'
import { activities } from '../data/members'
import { settleVideo } from '../rewards/videos'
import { Refusal, signedIn, text, whole } from '../routing'

const kinds = ['online', 'album']
const LONGEST_REPORT = 7200

export const routes: Routes = {
  'signin/watchAdComplete': call => settleVideo(call, signedIn(call).uid),

  'signin/reportActivity'(call) {
    const { uid } = signedIn(call)
    const type = text(call.params.type)
    if (!kinds.includes(type))
      throw new Refusal('参数错误')
    const seconds = Math.min(LONGEST_REPORT, Math.max(0, whole(call.params.seconds)))
    return call.data.db.insert(activities).values({ uid, type, seconds })
      .onConflictDoUpdate({ target: [activities.uid, activities.type], set: { seconds: sql`${activities.seconds} + ${seconds}` } })
      .returning({ seconds: activities.seconds }).get()
  },
}
