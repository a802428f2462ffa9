import { index, integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import type { CourseBody, CourseKind } from '../../src/page-group/courses/courses.dto'
import { now } from '../base/dates'

export interface CourseEntry {
  /** never reused, since phones remember by it which voice messages they have played */
  id: number
  type: CourseKind
  body: CourseBody
  snapshot_uid: number
  snapshot_nickname: string
  snapshot_avatar: string
  /** seconds; 0 for an entry that isn't a chat message */
  msg_dateline: number
}

export const courses = sqliteTable('group_courses', {
  id: integer().primaryKey(),
  gid: integer().notNull(),
  /** the teacher */
  uid: integer().notNull(),
  title: text().notNull(),
  /** an address */
  cover: text().notNull().default(''),
  addtime: integer().notNull().$defaultFn(now),
  /** the highest entry id so far, also of deleted entries */
  lastEntry: integer().notNull().default(0),
  entries: text({ mode: 'json' }).$type<CourseEntry[]>().notNull(),
}, table => [index('group_courses_gid').on(table.gid)])

export type Course = typeof courses.$inferSelect

export const tables = [courses]
