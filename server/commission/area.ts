/*
 * Computes the overview of an agent's area from the members who live there. The agent's profile
 * becomes one condition, residents, which feeds the member counts, the member list and, as a
 * subquery, the counts of groups and sessions. Earnings are different: they are the agent's own
 * commissions in the area role, wherever the buyers live.
 */
import { and, count, countDistinct, desc, eq, gte, inArray, lt, sum } from 'drizzle-orm'
import type { AreaOverview } from '../../src/page-commission/distribution/distribution.dto'
import { centsText } from '../../src/shared/money'
import { DAY, now, startOfDay } from '../base/dates'
import type { ApplicantProfile } from '../data/commissions'
import { commissions } from '../data/commissions'
import { groupMembers, groups } from '../data/groups'
import { members } from '../data/members'
import { sessions } from '../data/sessions'
import { paged } from '../paging'
import type { Call } from '../routing'
import { text } from '../routing'
import { ticketsEarned } from './earnedCommissions'
import { subordinateRows, thisMonth } from './team'

/** The periods that the page offers, in Unix seconds; `until` is excluded. */
const spans: Record<string, () => [from: number, until: number]> = {
  // The end is excluded, so one second is added to include what happens right now.
  today: () => [startOfDay(), now() + 1],
  yesterday: () => [startOfDay() - DAY, startOfDay()],
  // Today and the six days before it, counted from midnight, not the last 168 hours.
  week: () => [startOfDay() - 6 * DAY, now() + 1],
}

/** The members who live in an agent's area. */
const residents = ({ province, city, district, agent_level }: ApplicantProfile) => and(
  eq(members.resideprovince, province),
  agent_level > 1 ? eq(members.residecity, city) : undefined,
  agent_level > 2 ? eq(members.residedist, district) : undefined,
)

/** The members, groups and earnings of an agent's area. */
export function areaOverview(call: Call, uid: number, profile: ApplicantProfile): AreaOverview {
  const { data, params } = call
  const { db } = data
  const within = residents(profile)
  // This query isn't run here. It becomes a subquery of the conditions below, so the uids never
  // pass through the program.
  const uids = db.select({ uid: members.uid }).from(members).where(within)
  // A missing or unknown period counts as today.
  const [from, until] = (spans[text(params.time)] ?? spans.today!)()
  const [month] = thisMonth()
  // A group belongs to the area if the member in its uid column lives there, whatever the
  // residence of its other members.
  const [group] = db.select({ all: count() }).from(groups).where(inArray(groups.uid, uids)).all()
  // Groups have no creation date, but their founder joins at the same time.
  const [founded] = db.select({ all: count() }).from(groups).innerJoin(groupMembers, and(eq(groupMembers.gid, groups.id), eq(groupMembers.uid, groups.uid)))
    .where(and(inArray(groups.uid, uids), gte(groupMembers.jointime, month))).all()
  // The sum is null if there are no rows, hence the fallback to 0 below.
  const earned = db.select({ cents: sum(commissions.cents) }).from(commissions)
    .where(and(eq(commissions.uid, uid), eq(commissions.role, 'area'), eq(commissions.account, 'credit3'), gte(commissions.addtime, from), lt(commissions.addtime, until))).get()
  const page = paged(call, db.select().from(members).where(within).orderBy(desc(members.uid)))
  // The chosen period affects only activeToday and commissionTotal, so with week, activeToday
  // covers seven days. The title follows the level: level 2 reads index 1, the city.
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
}
