import { index, integer, sqliteTable, text, uniqueIndex } from 'drizzle-orm/sqlite-core'
import { taskStates } from '../../src/shared/recommendationTasks'
import type { Data } from '../base/database'
import { DAY } from '../base/dates'

/** Members whose card is recommended to others. */
export const cardPool = sqliteTable('card_pool', {
  uid: integer().primaryKey(),
  /** how often others have looked at the card */
  views: integer().notNull().default(0),
  /** seconds */
  addtime: integer().notNull(),
})

/** Tasks to contact a member whose card was recommended. */
export const recommendations = sqliteTable('recommendations', {
  id: integer().primaryKey(),
  /** the member who has the task */
  uid: integer().notNull(),
  /** the recommended member */
  target: integer().notNull(),
  /** 1 selected, 2 random, which also has a random reward */
  type: integer().notNull(),
  /** one of `taskStates` */
  status: integer().notNull().default(taskStates.open),
  /** whether the lucky bag has been paid */
  rewarded: integer({ mode: 'boolean' }).notNull().default(false),
  /** which of the two has complained about the other, 0 for none */
  complainant: integer().notNull().default(0),
  complaint: text().notNull().default(''),
  /** seconds, like the times below; 0 for not yet */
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

/** The numbers of a member's completed and pending tasks. Tasks that a complaint has ended count as neither. */
export function taskCounts(data: Data, uid: number) {
  const { open, submitted, disputed, confirmed } = taskStates
  const countOf = (...states: number[]) => states.reduce((sum, status) => sum + data.count(recommendations, { uid, status }), 0)
  return { task_completed_count: countOf(confirmed), task_pending_count: countOf(open, submitted, disputed) }
}

export const tables = [cardPool, recommendations]
