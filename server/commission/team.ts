import { and, eq, inArray, notInArray, sql } from 'drizzle-orm'
import type { SubordinateRow } from '../../src/page-commission/distribution/distribution.dto'
import { centsText } from '../../src/shared/money'
import type { Data } from '../base/database'
import type { Member } from '../data/members'
import { members } from '../data/members'
import { orders, orderStates } from '../data/orders'
import { rightsOf } from '../members/memberGroups'
import { commissionKinds } from '../money/orderKinds'

/** A period in Unix seconds, `until` excluded. */
type Span = readonly [from: number, until: number]

const FOREVER = Number.MAX_SAFE_INTEGER
const monthStart = (offset: number) => new Date(new Date().getFullYear(), new Date().getMonth() + offset, 1).getTime() / 1000

/** The periods that the app offers, in its order: all time, this month, last month, the last three months. */
export const months = (): Span[] => [[0, FOREVER], [monthStart(0), FOREVER], [monthStart(-1), monthStart(0)], [monthStart(-2), FOREVER]]

export const thisMonth = (): Span => months()[1]!

export interface Team {
  /** members whom the leader has invited, directly or through others */
  count: number
  /** how many of them registered in the period */
  added: number
  /** what they paid in the period for goods that pay commissions, in cents */
  amount: number
}

/**
 * The teams of some members, by uid. UNION drops duplicates, so the recursion would end even if invitations formed a
 * circle.
 */
export function teamsOf({ db }: Data, uids: number[], [from, until]: Span): Map<number, Team> {
  if (!uids.length)
    return new Map()
  const rows = db.all<Team & { head: number }>(sql`
    WITH RECURSIVE team(head, uid) AS (
      SELECT inviter, uid FROM members WHERE ${inArray(members.inviter, uids)}
      UNION SELECT team.head, members.uid FROM members JOIN team ON members.inviter = team.uid
    )
    SELECT head, count(*) AS count, sum(regtime >= ${from} AND regtime < ${until}) AS added,
      coalesce(sum((SELECT sum(cents - combined) FROM orders WHERE ${and(
        sql`orders.uid = team.uid`,
        eq(orders.status, orderStates.paid),
        eq(orders.account, 'credit2'),
        notInArray(orders.channel, ['credit1', 'network_points']),
        inArray(orders.kind, commissionKinds),
        sql`paid >= ${from} AND paid < ${until}`,
      )})), 0) AS amount
    FROM team JOIN members ON members.uid = team.uid GROUP BY head`)
  return new Map(rows.map(({ head, ...team }) => [head, team]))
}

export const noTeam: Team = { count: 0, added: 0, amount: 0 }

/** Members with the figures of their teams for this month. */
export function subordinateRows(data: Data, rows: Member[]): SubordinateRow[] {
  const teams = teamsOf(data, rows.map(({ uid }) => uid), thisMonth())
  return rows.map((member) => {
    const { count, added, amount } = teams.get(member.uid) ?? noTeam
    const { uid, avatar, nickname } = member
    return { uid, avatar, nickname, groupname: rightsOf(member).title, downlineCount: count, monthNewCount: added, downlineAmount: centsText(amount) }
  })
}

/** Requirements of the leaders' levels, the highest first. */
const levels = [
  { name: '四级团长', invites: 100, members: 1000 },
  { name: '三级团长', invites: 80, members: 500 },
  { name: '二级团长', invites: 50, members: 200 },
]

export function teamLevel(invites: number, members: number): string {
  return levels.find(level => invites >= level.invites && members >= level.members)?.name ?? '一级团长'
}
