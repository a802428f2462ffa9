/*
 * Shows members the team they have built, takes applications for the team role, and lists the
 * orders and logs of that role. Team figures come from `teamsOf` for a span of time, while the
 * list of direct invitees is read here from the members' registration times. The roles decide
 * which parts of the overview are filled in or offered.
 */
import { and, desc, eq, gte, lt } from 'drizzle-orm'
import type { ApplicationReply, TeamOverview } from '../../src/page-commission/distribution/distribution.dto'
import { centsText } from '../../src/shared/money'
import { now } from '../base/dates'
import { applicationFor } from '../commission/applications'
import { commissionLogs, commissionOrders, ticketsEarned } from '../commission/earnedCommissions'
import { months, noTeam, subordinateRows, teamLevel, teamsOf, thisMonth } from '../commission/team'
import { balanceOf } from '../data/accounts'
import { roleApplications } from '../data/commissions'
import { members } from '../data/members'
import { hasRole } from '../money/commissions'
import type { Call, Routes } from '../routing'
import { signedIn, whole } from '../routing'

const MAX_ROWS = 200

/**
 * Covers the current month only. `teamsOf` works on a list of uids and returns a map; `noTeam`
 * fills in for a member without an entry, so callers need no check.
 */
const teamOf = ({ data }: Call, uid: number) => teamsOf(data, [uid], thisMonth()).get(uid) ?? noTeam

export const routes: Routes = {
  teamcommission(call): TeamOverview {
    const { data, params } = call
    const { uid, avatar, nickname } = signedIn(call)
    const iscommission = hasRole(data, uid, 'distributor')
    // An index outside the list falls back to the first span. The choice affects only the list of
    // subordinates; the totals below use fixed spans.
    const [from, until] = months()[whole(params.monthIndex)] ?? months()[0]!
    const team = teamOf(call, uid)
    const all = teamsOf(data, [uid], months()[0]!).get(uid) ?? noTeam
    // Matches direct invitees only. The start is included and the end is not, so somebody who
    // registered exactly on a boundary isn't listed in two adjoining spans.
    const came = and(eq(members.inviter, uid), gte(members.regtime, from), lt(members.regtime, until))
    // Lists at most 200 people, highest uid first. The counts in the reply come from other queries
    // and aren't cut off by this.
    const direct = data.db.select().from(members).where(came).orderBy(desc(members.uid)).limit(MAX_ROWS).all()
    // Two roles are in play: `distributor` decides whether the member can still apply, `team`
    // whether a level name is shown. The level rests on the number of direct invitees, whatever
    // month is chosen, and on the size of the team.
    return {
      title: '商务推广',
      iscommission,
      canapply: !iscommission,
      userinfo: { uid, avatar, nickname, teamLevelName: hasRole(data, uid, 'team') ? teamLevel(data.count(members, { inviter: uid }), all.count) : '' },
      allSubCount: all.count,
      monthNewSubCount: team.added,
      credit1Total: ticketsEarned(data, uid, 'team'),
      downlineAmountTotal: centsText(all.amount),
      withdrawableCommission: centsText(balanceOf(data, uid, 'credit3')),
      subordinates: subordinateRows(data, direct),
    }
  },

  'teamcommission/isAgent': call => ({ status: hasRole(call.data, signedIn(call).uid, 'team') }),

  /** Opening the page is the application: an administrator decides by the size of the member's team. */
  'teamcommission/apply'(call): ApplicationReply {
    const { data } = call
    const { uid, mobile } = signedIn(call)
    // Opening the page again adds no second application. A member without a mobile number gets the
    // reply, but no application is stored.
    if (mobile && !data.find(roleApplications, { uid, role: 'team' }))
      data.add(roleApplications, { uid, role: 'team', profile: { realname: '', mobile, province: '', city: '', district: '', agent_level: 0 }, addtime: now() })
    // Comes after the insert, so that an application added a moment ago can be found.
    const reply = applicationFor(call, 'team', '申请成为商务推广')
    // Only status 0 gets the team size as its remark; a remark that came with another status is
    // kept.
    if (reply.applyinfo.status === 0)
      reply.applyinfo.remark = `您目前直推邀请${data.count(members, { inviter: uid })}人，团队人数${teamOf(call, uid).count}人`
    return reply
  },

  'teamcommission/sales': call => commissionOrders(call, 'team', '商务推广订单'),
  'teamcommission/logs': call => commissionLogs(call, 'team', '商务推广订单'),
}
