import { and, desc, eq, sum } from 'drizzle-orm'
import { index, integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import type { Data } from '../base/database'

/** Requests to withdraw money. The amount leaves the account with the request, and is refunded when it is rejected. */
export const withdrawals = sqliteTable('withdrawals', {
  id: integer().primaryKey(),
  /** the `tid` of its movements */
  tid: text().notNull(),
  uid: integer().notNull(),
  account: text({ enum: ['credit2', 'credit3'] }).notNull(),
  cents: integer().notNull(),
  /** after the fees */
  actual: integer().notNull(),
  method: text().notNull(),
  /** the account details for the method, as the member entered them */
  details: text({ mode: 'json' }).$type<Record<string, string>>().notNull(),
  remark: text().notNull(),
  /** the reviewer's reason */
  note: text().notNull().default(''),
  status: text({ enum: ['reviewing', 'received', 'rejected'] }).notNull().default('reviewing'),
  /** seconds */
  addtime: integer().notNull(),
}, table => [index('withdrawals_uid').on(table.uid), index('withdrawals_tid').on(table.tid)])

export type Withdrawal = typeof withdrawals.$inferSelect

export const tables = [withdrawals]

export const latestWithdrawal = (data: Data, uid: number) =>
  data.db.select().from(withdrawals).where(eq(withdrawals.uid, uid)).orderBy(desc(withdrawals.id)).limit(1).get()

/** The total of paid withdrawals from the commission account, in cents. */
export const withdrawnCommission = (data: Data, uid: number) => Number(data.db.select({ cents: sum(withdrawals.cents) }).from(withdrawals)
  .where(and(eq(withdrawals.uid, uid), eq(withdrawals.account, 'credit3'), eq(withdrawals.status, 'received'))).get()?.cents ?? 0)
