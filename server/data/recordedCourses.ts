import { index, integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import type { BotCourseItem, CourseSchedule } from '../../src/page-botcourse/botcourse.dto'

/** The body contains whole addresses, like that of a group course's entry. */
export type RecordedItem = BotCourseItem

/** Recorded courses that an assistant sends to groups. */
export const recordedCourses = sqliteTable('recorded_courses', {
  id: integer().primaryKey(),
  uid: integer().notNull(),
  title: text().notNull(),
  /** an address */
  cover: text().notNull().default(''),
  items: text({ mode: 'json' }).$type<RecordedItem[]>().notNull().default([]),
  schedule: text({ mode: 'json' }).$type<CourseSchedule>(),
  /** when the relay job has to continue with it, in seconds; 0 for never */
  due: integer().notNull().default(0),
  /** the planned time of the last round that was started, in seconds */
  lastRound: integer('begun').notNull().default(0),
  /** the items that the current round still has to send */
  waiting: text({ mode: 'json' }).$type<RecordedItem[]>().notNull().default([]),
}, table => [index('recorded_courses_uid').on(table.uid), index('recorded_courses_due').on(table.due)])

export type RecordedCourse = typeof recordedCourses.$inferSelect

export const tables = [recordedCourses]
