import type { CommissionHome } from '../../src/page-commission/distribution/distribution.dto'
import type { Member } from '../data/members'
import type { Call, Routes } from '../routing'
import { isAdvertiser } from '../data/advertising'
import { and, count, desc, eq, sql } from 'drizzle-orm'
import { centsText } from '../../src/shared/money'
import { dayText } from '../base/dates'
import { commissions } from '../data/commissions'
import { balanceOf } from '../data/accounts'
import { changeMember, findMember, isActive, members } from '../data/members'
import { withdrawnCommission } from '../data/withdrawals'
import { isInPool } from '../discovery/cardPool'
import { recordContactChange } from '../members/contacts'
import { hasRole, inviters } from '../money/commissions'
import { commissionTerms } from '../money/withdrawals'
import { Refusal, signedIn, text, whole } from '../routing'

function mentorFor(call: Call, mentor: Member | undefined): Member {
  const me = signedIn(call)
  if (!mentor || !isActive(mentor))
    throw new Refusal('未找到该导师')
  // Who was led by the member, even over others, can't lead them.
  if ([mentor, ...inviters(call.data, mentor)].some(({ uid }) => uid === me.uid))
    throw new Refusal('不能绑定自己或自己的学员')
  return mentor
}

export const routes: Routes = {
  /** Who is no distributor gets no figures, only the way to become one. */
  commission(call): CommissionHome {
    const { data } = call
    const me = signedIn(call)
    const { uid, inviter } = me
    const iscommission = hasRole(data, uid, 'distributor')
    const mentor = findMember(data, inviter)
    const invited = and(eq(members.inviter, uid), eq(members.banned, false))
    const newest = iscommission ? data.db.select().from(members).where(invited).orderBy(desc(members.uid)).limit(10).all() : []
    return {
      title: '分销中心',
      iscommission,
      canapply: !iscommission,
      commission: { id: Number(iscommission), name: iscommission ? '分销商' : '' },
      statistics: {
        invites: data.db.select({ count: count() }).from(members).where(invited).get()!.count,
        total: data.count(commissions, { uid, role: 'distributor' }),
        commission: centsText(balanceOf(data, uid, 'credit3')),
        withdraw: centsText(withdrawnCommission(data, uid)),
      },
      invitaCode: iscommission ? uid : 0,
      invites: newest.map(({ uid, avatar, nickname, regtime }) => ({ uid, avatar, nickname, in_cardpool: isInPool(data, uid), is_advertiser: isAdvertiser(data, uid), regtime: dayText(regtime) })),
      agenter: mentor ? { uid: mentor.uid, nickname: mentor.nickname, avatar: mentor.avatar } : { uid: 0, nickname: '', avatar: '' },
      minCommission: commissionTerms.min / 100,
    }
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
    recordContactChange(call.data, mentor.uid, me.uid)
    return { status: 1 }
  },
}
