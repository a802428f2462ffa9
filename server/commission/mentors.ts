import type { Member } from '../data/members'
import { changeMember, findMember, isActive } from '../data/members'
import { recordContactChange } from '../members/contacts'
import { inviters } from '../money/commissions'
import type { Call } from '../routing'
import { Refusal, signedIn } from '../routing'

/** Returns the mentor; throws if the member can't choose them. */
export function mentorFor(call: Call, mentor: Member | undefined): Member {
  const me = signedIn(call)
  if (!mentor || !isActive(mentor))
    throw new Refusal('未找到该导师')
  // A member can't choose somebody whose mentor they are themselves, directly or through others.
  if ([mentor, ...inviters(call.data, mentor)].some(({ uid }) => uid === me.uid))
    throw new Refusal('不能绑定自己或自己的学员')
  return mentor
}

/** Binds the member to a mentor permanently. */
export function bindMentor(call: Call, uid: number) {
  const me = signedIn(call)
  if (me.inviter)
    throw new Refusal('您已绑定导师')
  const mentor = mentorFor(call, findMember(call.data, uid))
  changeMember(call.data, me, { inviter: mentor.uid })
  // The mentor's contacts mark the member as a fan.
  recordContactChange(call.data, mentor.uid, me.uid)
}
