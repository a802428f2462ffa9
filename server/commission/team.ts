import type { SubordinateRow } from '../../src/page-commission/distribution/distribution.dto'
import type { Data } from '../base/database'
import type { Member } from '../data/members'
import { and, eq, inArray, notInArray, sql } from 'drizzle-orm'
import { centsText } from '../../src/shared/money'
import { orders, orderStates } from '../data/credit'
import { members } from '../data/members'
import { rightsOf } from '../members/memberGroups'
import { commissionKinds } from '../money/orderKinds'

/** Seconds, the end left out. */
export type Span = readonly [from: number, until: number]

const FOREVER = Number.MAX_SAFE_INTEGER
const monthStart = (offset: number) => new Date(new Date().getFullYear(), new Date().getMonth() + offset, 1).getTime() / 1000

/** By the place in the app's choice: all, this month, the last one, the last three. */
export const months = (): Span[] => [[0, FOREVER], [monthStart(0), FOREVER], [monthStart(-1), monthStart(0)], [monthStart(-2), FOREVER]]

export const thisMonth = (): Span => months()[1]!

export interface Team {
  /** members that somebody has brought along, and whoever those have brought */
  count: number
  /** of them, those who came in a span */
  added: number
  /** what they have paid in that span for goods that commissions are paid on, in cents */
  amount: number
}

/**
 * The teams of some members, by uid. Who invited whom has no end in a circle, since nobody can be led by somebody whom
 * they lead; should there ever be one, the union ends it.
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

/** With what their teams have added this month. */
export function subordinateRows(data: Data, rows: Member[]): SubordinateRow[] {
  const teams = teamsOf(data, rows.map(({ uid }) => uid), thisMonth())
  return rows.map((member) => {
    const { count, added, amount } = teams.get(member.uid) ?? noTeam
    const { uid, avatar, nickname } = member
    return { uid, avatar, nickname, groupname: rightsOf(member).title, downlineCount: count, monthNewCount: added, downlineAmount: centsText(amount) }
  })
}

/** What it takes to lead a team, the highest level first. */
const levels = [
  { name: '四级团长', invites: 100, members: 1000 },
  { name: '三级团长', invites: 80, members: 500 },
  { name: '二级团长', invites: 50, members: 200 },
]

export function teamLevel(invites: number, members: number): string {
  return levels.find(level => invites >= level.invites && members >= level.members)?.name ?? '一级团长'
}
