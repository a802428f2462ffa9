import type { AreaOverview } from '../../src/page-commission/distribution/distribution.dto'
import type { ApplicantProfile } from '../data/commissions'
import type { Routes } from '../routing'
import { and, count, countDistinct, desc, eq, gte, inArray, lt, sum } from 'drizzle-orm'
import { centsText } from '../../src/shared/money'
import { now, startOfDay } from '../base/dates'
import { apply, applicationFor } from '../commission/applications'
import { commissionLogs, commissionOrders, ticketsEarned } from '../commission/earnedCommissions'
import { subordinateRows, thisMonth } from '../commission/team'
import { commissions, roleApplications } from '../data/commissions'
import { groupMembers, groups } from '../data/groups'
import { members } from '../data/members'
import { sessions } from '../data/sessions'
import { hasRole } from '../money/commissions'
import { paged } from '../paging'
import { Refusal, signedIn, text } from '../routing'

const DAY = 86_400

const spans: Record<string, () => [from: number, until: number]> = {
  today: () => [startOfDay(), now() + 1],
  yesterday: () => [startOfDay() - DAY, startOfDay()],
  week: () => [startOfDay() - 6 * DAY, now() + 1],
}

/** Who lives where an agent serves. */
const residents = ({ province, city, district, agent_level }: ApplicantProfile) => and(
  eq(members.resideprovince, province),
  agent_level > 1 ? eq(members.residecity, city) : undefined,
  agent_level > 2 ? eq(members.residedist, district) : undefined,
)

export const routes: Routes = {
  areacommission(call): AreaOverview {
    const { data, params } = call
    const { uid } = signedIn(call)
    const area = data.find(roleApplications, { uid, role: 'area', status: 1 })
    if (!area)
      throw new Refusal('您还不是服务中心', { redirect: '' })
    const { profile } = area
    const { db } = data
    const within = residents(profile)
    const uids = db.select({ uid: members.uid }).from(members).where(within)
    const [from, until] = (spans[text(params.time)] ?? spans.today!)()
    const [month] = thisMonth()
    const [group] = db.select({ all: count() }).from(groups).where(inArray(groups.uid, uids)).all()
    // A group is as old as its founder's place in it.
    const [founded] = db.select({ all: count() }).from(groups).innerJoin(groupMembers, and(eq(groupMembers.gid, groups.id), eq(groupMembers.uid, groups.uid)))
      .where(and(inArray(groups.uid, uids), gte(groupMembers.jointime, month))).all()
    const earned = db.select({ cents: sum(commissions.cents) }).from(commissions)
      .where(and(eq(commissions.uid, uid), eq(commissions.role, 'area'), eq(commissions.account, 'credit3'), gte(commissions.addtime, from), lt(commissions.addtime, until))).get()
    const page = paged(call, db.select().from(members).where(within).orderBy(desc(members.uid)))
    return {
      title: '服务中心',
      usertitle: [profile.province, profile.city, profile.district][profile.agent_level - 1] ?? '',
      city: profile.city || profile.province,
      totalUsers: db.select({ count: count() }).from(members).where(within).get()!.count,
      activeToday: db.select({ count: countDistinct(sessions.uid) }).from(sessions).where(and(inArray(sessions.uid, uids), gte(sessions.addtime, from), lt(sessions.addtime, until))).get()!.count,
      monthNewUsers: db.select({ count: count() }).from(members).where(and(within, gte(members.regtime, month))).get()!.count,
      commissionTotal: centsText(Number(earned?.cents ?? 0)),
      groupTotal: group!.all,
      groupMonthNew: founded!.all,
      credit1Total: ticketsEarned(data, uid, 'area'),
      subordinates: subordinateRows(data, page.list),
    }
  },

  'areacommission/isAgent': call => ({ status: hasRole(call.data, signedIn(call).uid, 'area') }),
  'areacommission/apply': call => call.method === 'POST' ? apply(call, 'area') : applicationFor(call, 'area', '申请入驻服务中心'),
  'areacommission/sales': call => commissionOrders(call, 'area', '服务中心订单'),
  'areacommission/logs': call => commissionLogs(call, 'area', '服务中心订单'),
}
