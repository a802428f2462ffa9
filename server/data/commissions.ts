import { index, integer, primaryKey, sqliteTable, text } from 'drizzle-orm/sqlite-core'

/**
 * The roles that earn commissions on a purchase: the buyer's inviters, the leader of their team, the agent of their
 * area.
 */
export const roles = ['distributor', 'team', 'area'] as const

export type Role = typeof roles[number]

/** Commissions by order. The money itself is in the movements with the same `tid`. */
export const commissions = sqliteTable('commissions', {
  id: integer().primaryKey(),
  uid: integer().notNull(),
  tid: text().notNull(),
  role: text({ enum: roles }).notNull(),
  /** 1 for the buyer's inviter, 2 for the inviter's inviter, 0 for the other roles */
  level: integer().notNull().default(0),
  account: text({ enum: ['credit3', 'credit1'] }).notNull(),
  cents: integer().notNull(),
  addtime: integer().notNull(),
}, table => [index('commissions_uid').on(table.uid), index('commissions_tid').on(table.tid)])

export interface ApplicantProfile {
  realname: string
  mobile: string
  province: string
  city: string
  district: string
  /** for the role "area": 1 province, 2 city, 3 district */
  agent_level: number
}

/** Each member's latest application for a role. */
export const roleApplications = sqliteTable('role_applications', {
  uid: integer().notNull(),
  role: text({ enum: roles }).notNull(),
  /** 0 in review, 1 approved, 2 refused */
  status: integer().notNull().default(0),
  /** the reviewer's reason */
  remark: text().notNull().default(''),
  profile: text({ mode: 'json' }).$type<ApplicantProfile>().notNull(),
  /** the applicant's message */
  note: text().notNull().default(''),
  addtime: integer().notNull(),
}, table => [primaryKey({ columns: [table.uid, table.role] })])

export const tables = [commissions, roleApplications]
