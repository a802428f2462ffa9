import { desc, eq } from 'drizzle-orm'
import { index, integer, primaryKey, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import type { Resume } from '../../src/page-operator/operator.dto'
import { bindingStates } from '../../src/shared/operators'
import type { Data } from '../base/database'
import { activeMember } from './members'

/** Operators, who support other members, and applications to become one. */
export const operators = sqliteTable('operators', {
  uid: integer().primaryKey(),
  /** one of `applyStates` */
  status: integer().notNull(),
  grade: integer().notNull().default(1),
  cert_no: text().notNull().default(''),
  real_name: text().notNull(),
  intro: text().notNull(),
  contact: text().notNull(),
  resume: text({ mode: 'json' }).$type<Partial<Resume>>().notNull().default({}),
  /** why it was refused or revoked */
  reason: text().notNull().default(''),
  /** seconds */
  audited: integer().notNull().default(0),
  addtime: integer().notNull(),
})

/** Bindings between members and their operators. Only a member's latest one counts. */
export const operatorBindings = sqliteTable('operator_bindings', {
  id: integer().primaryKey(),
  uid: integer().notNull(),
  operator: integer().notNull(),
  /** one of `bindingStates` */
  status: integer().notNull().default(bindingStates.active),
  reason: text().notNull().default(''),
  addtime: integer().notNull(),
}, table => [index('operator_bindings_uid').on(table.uid), index('operator_bindings_operator').on(table.operator)])

export const operatorInvites = sqliteTable('operator_invites', {
  id: integer().primaryKey(),
  operator: integer().notNull(),
  uid: integer().notNull(),
  addtime: integer().notNull(),
})

export const operatorRatings = sqliteTable('operator_ratings', {
  uid: integer().notNull(),
  operator: integer().notNull(),
  /** "2026-03" */
  month: text().notNull(),
  stars: integer().notNull(),
}, table => [primaryKey({ columns: [table.uid, table.operator, table.month] }), index('operator_ratings_operator').on(table.operator)])

export const operatorComplaints = sqliteTable('operator_complaints', {
  id: integer().primaryKey(),
  uid: integer().notNull(),
  operator: integer().notNull(),
  category: text().notNull(),
  severity: text().notNull(),
  note: text().notNull(),
  /** paths of uploads */
  images: text({ mode: 'json' }).$type<string[]>().notNull(),
  /** 0 in review, 1 upheld, 2 dismissed */
  status: integer().notNull().default(0),
  remark: text().notNull().default(''),
  addtime: integer().notNull(),
}, table => [index('operator_complaints_operator').on(table.operator), index('operator_complaints_uid').on(table.uid)])

/** Operators' earnings by member. */
export const operatorBills = sqliteTable('operator_bills', {
  id: integer().primaryKey(),
  operator: integer().notNull(),
  uid: integer().notNull(),
  action: text().notNull(),
  /** of lucky-bag points */
  cents: integer().notNull(),
  addtime: integer().notNull(),
}, table => [index('operator_bills_operator').on(table.operator), index('operator_bills_uid').on(table.uid)])

/**
 * Exchanges of lucky-bag points into balance, by the request id of the phone, so that a repeated request changes
 * nothing.
 */
export const fudaiExchanges = sqliteTable('fudai_exchanges', {
  uid: integer().notNull(),
  request: text().notNull(),
  cents: integer().notNull(),
  addtime: integer().notNull(),
}, table => [primaryKey({ columns: [table.uid, table.request] })])

export const tables = [operators, operatorBindings, operatorInvites, operatorRatings, operatorComplaints, operatorBills, fudaiExchanges]

export const latestBinding = ({ db }: Data, uid: number) =>
  db.select().from(operatorBindings).where(eq(operatorBindings.uid, uid)).orderBy(desc(operatorBindings.id)).limit(1).get()

/** The member's active binding, unless the operator is banned or has left. */
export const activeBinding = (data: Data, uid: number) =>
  data.rows(operatorBindings, { uid, status: bindingStates.active }).find(({ operator }) => activeMember(data, operator))
