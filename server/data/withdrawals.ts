import type { Data } from '../base/database'
import { and, desc, eq, sum } from 'drizzle-orm'
import { index, integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'

/** Money on its way out of an account. It has left the account already, and comes back when it is rejected. */
export const withdrawals = sqliteTable('withdrawals', {
  id: integer().primaryKey(),
  /** names its movements */
  tid: text().notNull(),
  uid: integer().notNull(),
  account: text({ enum: ['credit2', 'credit3'] }).notNull(),
  cents: integer().notNull(),
  /** after the fees */
  actual: integer().notNull(),
  method: text().notNull(),
  /** of the method, as the member typed them */
  details: text({ mode: 'json' }).$type<Record<string, string>>().notNull(),
  remark: text().notNull(),
  /** the reviewer's */
  note: text().notNull().default(''),
  status: text({ enum: ['reviewing', 'received', 'rejected'] }).notNull().default('reviewing'),
  /** seconds */
  addtime: integer().notNull(),
}, table => [index('withdrawals_uid').on(table.uid), index('withdrawals_tid').on(table.tid)])

export type Withdrawal = typeof withdrawals.$inferSelect

export const tables = [withdrawals]

export const latestWithdrawal = (data: Data, uid: number) =>
  data.db.select().from(withdrawals).where(eq(withdrawals.uid, uid)).orderBy(desc(withdrawals.id)).limit(1).get()

/** What has left the commission account for good, in cents. */
export const withdrawnCommission = (data: Data, uid: number) => Number(data.db.select({ cents: sum(withdrawals.cents) }).from(withdrawals)
  .where(and(eq(withdrawals.uid, uid), eq(withdrawals.account, 'credit3'), eq(withdrawals.status, 'received'))).get()?.cents ?? 0)
