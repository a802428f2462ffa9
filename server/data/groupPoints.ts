import type { Data } from '../base/database'
import { and, eq, gte, sum } from 'drizzle-orm'
import { index, integer, primaryKey, sqliteTable, text } from 'drizzle-orm/sqlite-core'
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
  /** What the founder has put up to exchange for, in hundredths. The site holds it until then. */
  credit1: pointCount(0),
  credit2: pointCount(0),
})

/** What a member has in a group is the sum of these. */
export const groupPoints = sqliteTable('group_points', {
  id: integer().primaryKey(),
  gid: integer().notNull(),
  uid: integer().notNull(),
  kind: text({ enum: ['sign', 'speech', 'invite', 'manager', 'exchange'] }).notNull(),
  /** below zero for a loss */
  points: integer().notNull(),
  remark: text().notNull(),
  /** who was invited, or which manager it was */
  peer: integer().notNull().default(0),
  /** seconds */
  addtime: integer().notNull().$defaultFn(now),
}, table => [index('group_points_gid_uid').on(table.gid, table.uid)])

/** A member's last sign-in. */
export const groupSignIns = sqliteTable('group_sign_ins', {
  gid: integer().notNull(),
  uid: integer().notNull(),
  /** like "2026-03-07" */
  day: text().notNull(),
  /** in a row, this one included */
  days: integer().notNull(),
}, table => [primaryKey({ columns: [table.gid, table.uid] })])

export type PointRules = typeof pointRules.$inferSelect
export type PointKind = typeof groupPoints.$inferSelect['kind']

export const tables = [pointRules, groupPoints, groupSignIns]

export const pointRulesOf = (data: Data, gid: number): PointRules => data.find(pointRules, { gid }) ?? { ...defaultsOf(pointRules), gid }

/** All that a member has in a group, or what has come in one way since some second. */
export function groupPointsOf(data: Data, gid: number, uid: number, kind?: PointKind, since = 0): number {
  const row = data.db.select({ points: sum(groupPoints.points).mapWith(Number) }).from(groupPoints)
    .where(and(eq(groupPoints.gid, gid), eq(groupPoints.uid, uid), kind && eq(groupPoints.kind, kind), since ? gte(groupPoints.addtime, since) : undefined))
    .get()
  return row?.points ?? 0
}
