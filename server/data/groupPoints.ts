import type { Data } from '../base/database'
import { and, eq, gte, sum } from 'drizzle-orm'
import { index, integer, primaryKey, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import { now } from '../base/dates'
import { defaultsOf } from '../base/defaultsOf'

const count = (usual: number) => integer().notNull().default(usual)

export const pointRules = sqliteTable('group_point_rules', {
  gid: integer().primaryKey(),
  status: integer({ mode: 'boolean' }).notNull().default(false),
  daily_basic_points: count(5),
  daily_check_in_points: count(2),
  highest_day_points: count(30),
  speech_reward_points: count(1),
  speech_limit_points: count(50),
  invite_friends_points: count(50),
  exchange_rate_limit: count(500),
  exchange_rate_credit1: count(100),
  exchange_rate_credit2: count(1000),
  /** What the founder has put up to exchange for, in hundredths. The site holds it until then. */
  credit1: count(0),
  credit2: count(0),
})

/** What a member has in a group is the sum of these. */
export const points = sqliteTable('group_points', {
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
export type PointKind = typeof points.$inferSelect['kind']

export const tables = [pointRules, points, groupSignIns]

export const pointRulesOf = (data: Data, gid: number): PointRules => data.find(pointRules, { gid }) ?? { ...defaultsOf(pointRules), gid }

/** All that a member has in a group, or what has come in one way since some second. */
export function pointsOf(data: Data, gid: number, uid: number, kind?: PointKind, since = 0): number {
  const row = data.db.select({ points: sum(points.points).mapWith(Number) }).from(points)
    .where(and(eq(points.gid, gid), eq(points.uid, uid), kind && eq(points.kind, kind), since ? gte(points.addtime, since) : undefined))
    .get()
  return row?.points ?? 0
}
