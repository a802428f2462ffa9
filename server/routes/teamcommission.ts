import type { ApplicationReply, TeamOverview } from '../../src/page-commission/distribution/record'
import type { Call, Routes } from '../routing'
import { desc, eq } from 'drizzle-orm'
import { centsText } from '../../src/utils/money'
import { now } from '../base/dates'
import { applicationFor } from '../commission/applications'
import { commissionLogs, commissionOrders, ticketsEarned } from '../commission/earnings'
import { months, noTeam, subordinateRows, teamLevel, teamsOf, thisMonth } from '../commission/team'
import { roleApplications } from '../data/commissions'
import { balanceOf } from '../data/credit'
import { members } from '../data/members'
import { hasRole } from '../money/commissions'
import { signedIn, whole } from '../routing'

const MOST_ROWS = 200

const teamOf = ({ data }: Call, uid: number) => teamsOf(data, [uid], thisMonth()).get(uid) ?? noTeam

export const routes: Routes = {
  teamcommission(call): TeamOverview {
    const { data, params } = call
    const { uid, avatar, nickname } = signedIn(call)
    const iscommission = hasRole(data, uid, 'distributor')
    const span = months()[whole(params.monthIndex)] ?? months()[0]!
    const team = teamOf(call, uid)
    const all = teamsOf(data, [uid], months()[0]!).get(uid) ?? noTeam
    const direct = data.db.select().from(members).where(eq(members.inviter, uid)).orderBy(desc(members.uid)).limit(MOST_ROWS).all()
    return {
      title: '商务推广',
      iscommission,
      canapply: !iscommission,
      userinfo: { uid, avatar, nickname, teamLevelName: hasRole(data, uid, 'team') ? teamLevel(direct.length, all.count) : '' },
      allSubCount: all.count,
      monthNewSubCount: team.added,
      credit1Total: ticketsEarned(data, uid, 'team'),
      downlineAmountTotal: centsText(all.amount),
      withdrawableCommission: centsText(balanceOf(data, uid, 'credit3')),
      subordinates: subordinateRows(data, direct, span),
    }
  },

  'teamcommission/isAgent': call => ({ status: hasRole(call.data, signedIn(call).uid, 'team') }),

  /** There is no form: who opens the page asks for the role with what they have built up, and an administrator decides. */
  'teamcommission/apply'(call): ApplicationReply {
    const { data } = call
    const { uid, mobile } = signedIn(call)
    if (mobile && !data.find(roleApplications, { uid, role: 'team' }))
      data.add(roleApplications, { uid, role: 'team', profile: { realname: '', mobile, province: '', city: '', district: '', agent_level: 0 }, addtime: now() })
    const reply = applicationFor(call, 'team', '申请成为商务推广')
    if (reply.applyinfo.status === 0)
      reply.applyinfo.remark = `您目前直推邀请${data.count(members, { inviter: uid })}人，团队人数${teamOf(call, uid).count}人`
    return reply
  },

  'teamcommission/sales': call => commissionOrders(call, 'team', '商务推广订单'),
  'teamcommission/logs': call => commissionLogs(call, 'team', '商务推广订单'),
}
