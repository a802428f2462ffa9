import type { CourseBody, CourseKind } from '../../src/page-group/courses/courses.dto'
import { index, integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import { now } from '../base/dates'

export interface CourseEntry {
  /** The phones keep by it which voices they have heard, so it is never given again. */
  id: number
  type: CourseKind
  body: CourseBody
  snapshot_uid: number
  snapshot_nickname: string
  snapshot_avatar: string
  /** seconds, 0 for what doesn't come from the chat */
  msg_dateline: number
}

export const courses = sqliteTable('group_courses', {
  id: integer().primaryKey(),
  gid: integer().notNull(),
  /** who teaches it */
  uid: integer().notNull(),
  title: text().notNull(),
  /** an address */
  cover: text().notNull().default(''),
  addtime: integer().notNull().$defaultFn(now),
  /** the highest id that an entry has had */
  lastEntry: integer().notNull().default(0),
  entries: text({ mode: 'json' }).$type<CourseEntry[]>().notNull(),
}, table => [index('group_courses_gid').on(table.gid)])

export type Course = typeof courses.$inferSelect

export const tables = [courses]
