/*
 * Decides on a member's newest pending application: status 0 becomes 1 when passed or 2 when
 * refused, with the note as remark. Without a pending one it returns undefined, which
 * `decisionRoute` answers with 404.
 */
import { and, desc, eq } from 'drizzle-orm'
import { roleApplications } from '../data/commissions'
import { decisionRoute } from './decisions'

/** Decides on the member's latest application to earn commissions. */
export const routes = decisionRoute((data, { uid, passed, note }) => {
  const waiting = data.db.select().from(roleApplications).where(and(eq(roleApplications.uid, uid), eq(roleApplications.status, 0))).orderBy(desc(roleApplications.addtime)).get()
  if (!waiting)
    return
  data.change(roleApplications, { uid, role: waiting.role }, { status: passed ? 1 : 2, remark: note })
  return data.find(roleApplications, { uid, role: waiting.role })
})
