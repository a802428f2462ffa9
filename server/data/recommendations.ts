import { DAY } from '../base/dates'
import type { Data } from '../base/database'
import { index, integer, sqliteTable, text, uniqueIndex } from 'drizzle-orm/sqlite-core'
import { taskStates } from '../../src/shared/recommendationTasks'

/** Members who let their card be recommended. */
export const cardPool = sqliteTable('card_pool', {
  uid: integer().primaryKey(),
  /** how often others have looked at the card */
  views: integer().notNull().default(0),
  /** seconds */
  addtime: integer().notNull(),
})

/** One member is to get to know another one, whose card was recommended to them. */
export const recommendations = sqliteTable('recommendations', {
  id: integer().primaryKey(),
  /** who is to act */
  uid: integer().notNull(),
  /** whose card it is */
  target: integer().notNull(),
  /** 1 selected; 2 by chance, like the amount of its lucky bag */
  type: integer().notNull(),
  /** one of `taskStates` */
  status: integer().notNull().default(taskStates.open),
  /** The lucky bag has been paid. */
  rewarded: integer({ mode: 'boolean' }).notNull().default(false),
  /** who complains about the other, 0 for nobody */
  complainant: integer().notNull().default(0),
  complaint: text().notNull().default(''),
  /** seconds, like all below; 0 for not yet */
  addtime: integer().notNull(),
  deadline: integer().notNull(),
  submitted: integer().notNull().default(0),
  confirmed: integer().notNull().default(0),
  complained: integer().notNull().default(0),
}, table => [
  uniqueIndex('recommendations_uid_target').on(table.uid, table.target),
  index('recommendations_target').on(table.target),
])

export type Recommendation = typeof recommendations.$inferSelect

export const TASK_SECONDS = 7 * DAY

/** How many members somebody has got to know as they were to, and has yet to. What a complaint has ended is neither. */
export function taskCounts(data: Data, uid: number) {
  const { open, submitted, disputed, confirmed } = taskStates
  const countOf = (...states: number[]) => states.reduce((sum, status) => sum + data.count(recommendations, { uid, status }), 0)
  return { task_completed_count: countOf(confirmed), task_pending_count: countOf(open, submitted, disputed) }
}

export const tables = [cardPool, recommendations]
