import type { BotCourseItem, CourseSchedule } from '../../src/page-botcourse/botcourse.dto'
import { index, integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'

/** With addresses in their bodies, like the entries of a group's course. */
export type RecordedItem = BotCourseItem

/** Courses that an assistant relays to groups. */
export const recordedCourses = sqliteTable('recorded_courses', {
  id: integer().primaryKey(),
  uid: integer().notNull(),
  title: text().notNull(),
  /** an address */
  cover: text().notNull().default(''),
  items: text({ mode: 'json' }).$type<RecordedItem[]>().notNull().default([]),
  schedule: text({ mode: 'json' }).$type<CourseSchedule>(),
  /** when the relay has something to do for it, in seconds; 0 for never */
  due: integer().notNull().default(0),
  /** Rounds planned for then or earlier have begun, or are over (seconds). */
  begun: integer().notNull().default(0),
  /** what is still to be said in the round that has begun */
  waiting: text({ mode: 'json' }).$type<RecordedItem[]>().notNull().default([]),
}, table => [index('recorded_courses_uid').on(table.uid), index('recorded_courses_due').on(table.due)])

export type RecordedCourse = typeof recordedCourses.$inferSelect

export const tables = [recordedCourses]
