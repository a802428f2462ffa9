import { and, eq, gte, sum } from 'drizzle-orm'
import { index, integer, primaryKey, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import type { Data } from '../base/database'
import { now } from '../base/dates'
import { defaultsOf } from '../base/defaultsOf'

const pointCount = (usual: number) => integer().notNull().default(usual)

export const pointRules = sqliteTable('group_point_rules', {
  gid: integer().primaryKey(),
  status: integer({ mode: 'boolean' }).notNull().default(false),
  daily_basic_points: pointCount(5),
  daily_check_in_points: pointCount(2),
  highest_day_points: pointCount(30),
  speech_reward_points: pointCount(1),
  speech_limit_points: pointCount(50),
  invite_friends_points: pointCount(50),
  exchange_rate_limit: pointCount(500),
  exchange_rate_credit1: pointCount(100),
  exchange_rate_credit2: pointCount(1000),
  /**
   * the stock that the founder offers in exchange for points, in hundredths; it is on the site's account until members
   * exchange their points
   */
  credit1: pointCount(0),
  credit2: pointCount(0),
})

/** Changes of members' points. The sum is a member's balance in the group. */
export const groupPoints = sqliteTable('group_points', {
  id: integer().primaryKey(),
  gid: integer().notNull(),
  uid: integer().notNull(),
  kind: text({ enum: ['sign', 'speech', 'invite', 'manager', 'exchange'] }).notNull(),
  /** below zero for a loss */
  points: integer().notNull(),
  remark: text().notNull(),
  /** the invited member, or the manager who gave the points */
  peer: integer().notNull().default(0),
  /** seconds */
  addtime: integer().notNull().$defaultFn(now),
}, table => [index('group_points_gid_uid').on(table.gid, table.uid)])

/** Each member's last daily check-in in a group. */
export const groupCheckIns = sqliteTable('group_sign_ins', {
  gid: integer().notNull(),
  uid: integer().notNull(),
  /** like "2026-03-07" */
  day: text().notNull(),
  /** consecutive days, this one included */
  days: integer().notNull(),
}, table => [primaryKey({ columns: [table.gid, table.uid] })])

type PointRules = typeof pointRules.$inferSelect
type PointKind = typeof groupPoints.$inferSelect['kind']

export const tables = [pointRules, groupPoints, groupCheckIns]

export const pointRulesOf = (data: Data, gid: number): PointRules => data.find(pointRules, { gid }) ?? { ...defaultsOf(pointRules), gid }

/** A member's points in a group; with `kind` and `since` (seconds) only those of this kind since then. */
export function groupPointsOf(data: Data, gid: number, uid: number, kind?: PointKind, since = 0): number {
  const row = data.db.select({ points: sum(groupPoints.points).mapWith(Number) }).from(groupPoints)
    .where(and(eq(groupPoints.gid, gid), eq(groupPoints.uid, uid), kind && eq(groupPoints.kind, kind), since ? gte(groupPoints.addtime, since) : undefined))
    .get()
  return row?.points ?? 0
}
