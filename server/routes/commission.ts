/*
 * Shows a member their standing as a distributor and lets them look up and choose a mentor. The
 * home page combines the role, the commission balance, the people invited and the current mentor,
 * who is simply the member stored as inviter. Looking up a mentor changes nothing; the choice is
 * made by a separate request that sends the mentor's uid.
 */
import { and, count, desc, eq, sql } from 'drizzle-orm'
import type { CommissionHome } from '../../src/page-commission/distribution/distribution.dto'
import { centsText } from '../../src/shared/money'
import { dayText } from '../base/dates'
import { bindMentor, mentorFor } from '../commission/mentors'
import { balanceOf } from '../data/accounts'
import { isAdvertiser } from '../data/advertising'
import { commissions } from '../data/commissions'
import { findMember, members } from '../data/members'
import { withdrawnCommission } from '../data/withdrawals'
import { isInPool } from '../discovery/cardPool'
import { hasRole } from '../money/commissions'
import { commissionTerms } from '../money/withdrawals'
import type { Routes } from '../routing'
import { signedIn, text, whole } from '../routing'

export const routes: Routes = {
  /** Members who aren't distributors only see how to become one. */
  commission(call): CommissionHome {
    const { data } = call
    const me = signedIn(call)
    const { uid, inviter } = me
    const iscommission = hasRole(data, uid, 'distributor')
    const mentor = findMember(data, inviter)
    // Shared by the count and the list below, so banned members are missing from both and the two
    // can't drift apart.
    const invited = and(eq(members.inviter, uid), eq(members.banned, false))
    // Only distributors get the list: the ten highest uids among those they invited. For others
    // the query isn't run at all.
    const newest = iscommission ? data.db.select().from(members).where(invited).orderBy(desc(members.uid)).limit(10).all() : []
    // A count without grouping yields exactly one row, hence the "!" after get(). In the list of
    // invites the inner uid hides the outer one, so the card pool and advertiser checks concern
    // the invited member. The minimum is kept in cents and divided for display, so 1000 would be
    // shown as 10.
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

  /** Finds a mentor by invitation code, which is the uid, or by account number. */
  'commission/findAgent'(call) {
    const code = text(call.params.code)
    // Both sides are lowered, so the account number is found whatever case the member types.
    const named = call.data.db.select().from(members).where(sql`lower(${members.userid}) = ${code.toLowerCase()}`).get()
    // The uid goes first: if a code is one member's uid and another's account number, the former
    // is meant. When neither lookup finds anyone, mentorFor receives undefined and has to deal
    // with it.
    const { uid, nickname, avatar } = mentorFor(call, findMember(call.data, whole(code)) ?? named)
    return { status: 1, data: { uid, nickname, avatar } }
  },

  'commission/updateAgent'(call) {
    // Unlike the lookup, this takes only a uid, as returned by findAgent.
    bindMentor(call, whole(call.params.fromuid))
    return { status: 1 }
  },
}
