import type { Routes } from '../../routing'
import { sql } from 'drizzle-orm'
import { massSendings } from '../../data/labels'
import { Refusal, signedIn, success } from '../../routing'

const perDay = 5

const today = () => new Date().toLocaleDateString('sv')

/** How often a member may still write to many friends at once today. */
export const massSendingRoutes: Routes = {
  'dialog/checkDailyMassSendingLimit'(call) {
    const { uid } = signedIn(call)
    return Math.max(0, perDay - (call.data.find(massSendings, { uid, day: today() })?.used ?? 0))
  },

  'dialog/useDailyMassSendingLimit'(call) {
    const day = { uid: signedIn(call).uid, day: today() }
    if ((call.data.find(massSendings, day)?.used ?? 0) >= perDay)
      throw new Refusal('今日群发次数已用完')
    call.data.db.insert(massSendings).values({ ...day, used: 1 }).onConflictDoUpdate({ target: [massSendings.uid, massSendings.day], set: { used: sql`${massSendings.used} + 1` } }).run()
    return success('已使用')
  },
}
