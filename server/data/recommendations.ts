import type { Data } from '../base/database'
import { index, integer, sqliteTable, text, uniqueIndex } from 'drizzle-orm/sqlite-core'
import { now } from '../base/dates'
import { declare } from '../base/declared'
import { neighbours } from './neighbours'

/** Members who let their card be recommended. */
export const cardPool = sqliteTable('card_pool', {
  uid: integer().primaryKey(),
  /** how often others have looked at the card */
  views: integer().notNull().default(0),
  /** seconds */
  addtime: integer().notNull(),
})

export const taskStates = { open: 0, submitted: 1, confirmed: 2, disputed: 3, upheld: 4, dismissed: 5 } as const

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

const DAY = 86_400
export const TASK_TIME = 7 * DAY

/** Those who can sign in come last, which is where the plan begins. */
const samplePool = () => [...neighbours.map(({ uid }) => uid), 7, 6, 5, 2]
  .map((uid, index) => ({ uid, views: index * 37 % 90, addtime: now() - (40 - index) * DAY }))

function sampleRecommendations() {
  const task = (id: number, uid: number, target: number, type: number, hoursAgo: number, done: Partial<Recommendation> = {}) => {
    const addtime = now() - hoursAgo * 3600
    return { id, uid, target, type, addtime, deadline: addtime + TASK_TIME, ...done }
  }
  const { submitted, confirmed, disputed } = taskStates
  const hoursAgo = (hours: number) => now() - hours * 3600
  return [
    task(1, 4, 1, 1, 30, { status: submitted, rewarded: true, submitted: hoursAgo(26) }),
    task(2, 1, 5, 1, 5),
    task(3, 1, 6, 2, 9),
    task(4, 2, 5, 1, 6),
    task(5, 2, 7, 2, 8),
    task(6, 5, 2, 2, 12),
    task(7, 1, 7, 2, 100, { status: disputed, rewarded: true, submitted: hoursAgo(90), complainant: 1, complaint: '迟迟不确认订单', complained: hoursAgo(20) }),
    task(11, 1, 2, 1, 40, { status: confirmed, rewarded: true, submitted: hoursAgo(36), confirmed: hoursAgo(32) }),
    task(12, 3, 1, 2, 39, { status: submitted, rewarded: true, submitted: hoursAgo(38) }),
    ...neighbours.flatMap(({ uid }, index) => [
      task(100 + index, 1, uid, 1 + index % 2, 24 + index * 7),
      task(200 + index, uid, 1, 1 + index % 2, 20 + index * 9, index % 3 ? {} : { status: submitted, rewarded: true, submitted: hoursAgo(10 + index * 9) }),
    ]),
  ]
}

/** How many members somebody has got to know as they were to, and has yet to. What a complaint has ended is neither. */
export function tasksOf(data: Data, uid: number) {
  const { open, submitted, disputed, confirmed } = taskStates
  const countOf = (...states: number[]) => states.reduce((sum, status) => sum + data.count(recommendations, { uid, status }), 0)
  return { task_completed_count: countOf(confirmed), task_pending_count: countOf(open, submitted, disputed) }
}

export const tables = [declare(cardPool, samplePool), declare(recommendations, sampleRecommendations)]
