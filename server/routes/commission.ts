import type { Member } from '../data/members'
import type { Call, Routes } from '../routing'
import { sql } from 'drizzle-orm'
import { changeMember, findMember, members } from '../data/members'
import { noteContactChange } from '../members/contacts'
import { Refusal, signedIn, text, whole } from '../routing'

/** Who was led by the member, even over others, can't lead them. */
function isLedBy({ data }: Call, candidate: Member, uid: number): boolean {
  const seen = new Set<number>()
  for (let at: Member | undefined = candidate; at && !seen.has(at.uid); at = findMember(data, at.inviter)) {
    if (at.uid === uid)
      return true
    seen.add(at.uid)
  }
  return false
}

function mentorFor(call: Call, mentor: Member | undefined): Member {
  const me = signedIn(call)
  if (!mentor || mentor.banned)
    throw new Refusal('未找到该导师')
  if (isLedBy(call, mentor, me.uid))
    throw new Refusal('不能绑定自己或自己的学员')
  return mentor
}

export const routes: Routes = {
  commission(call) {
    return { title: '分销中心', agenter: { uid: signedIn(call).inviter } }
  },

  /** By invitation code, which is the uid, or by account number. */
  'commission/findAgent'(call) {
    const code = text(call.params.code)
    const named = call.data.db.select().from(members).where(sql`lower(${members.userid}) = ${code.toLowerCase()}`).get()
    const { uid, nickname, avatar } = mentorFor(call, findMember(call.data, whole(code)) ?? named)
    return { status: 1, data: { uid, nickname, avatar } }
  },

  'commission/updateAgent'(call) {
    const me = signedIn(call)
    if (me.inviter)
      throw new Refusal('您已绑定导师')
    const mentor = mentorFor(call, findMember(call.data, whole(call.params.fromuid)))
    changeMember(call.data, me, { inviter: mentor.uid })
    // Among the mentor's friends the member is marked as a fan.
    noteContactChange(call.data, mentor.uid, me.uid)
    return { status: 1 }
  },
}
