import { index, integer, real, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import type { MomentPlace } from '../../src/components/moments/moment/moment.dto'

export const moments = sqliteTable('moments', {
  id: integer().primaryKey(),
  uid: integer().notNull(),
  /** HTML */
  content: text().notNull().default(''),
  /** addresses */
  pics: text({ mode: 'json' }).$type<string[]>().notNull().default([]),
  /** an upload, 0 for none */
  vid: integer().notNull().default(0),
  poster: text().notNull().default(''),
  /** height divided by width of a single picture or the poster; 0 when unknown */
  shape: real().notNull().default(0),
  position: text({ mode: 'json' }).$type<Omit<MomentPlace, 'status' | 'distance'>>(),
  /** joined by "|" */
  tags: text().notNull().default(''),
  /** -1 refused, 0 in review, 1 published, 2 pinned */
  status: integer().notNull().default(1),
  insquare: integer({ mode: 'boolean' }).notNull().default(false),
  /** the author's category, 0 for none */
  cid: integer().notNull().default(0),
  views: integer().notNull().default(0),
  /** the moment that it links to, 0 for none */
  source: integer().notNull().default(0),
  /** seconds */
  addtime: integer().notNull(),
}, table => [index('moments_uid').on(table.uid), index('moments_insquare').on(table.insquare)])

/** Members' own categories for their moments. */
export const momentCategories = sqliteTable('moment_categories', {
  id: integer().primaryKey(),
  uid: integer().notNull(),
  name: text().notNull(),
  place: integer().notNull().default(0),
}, table => [index('moment_categories_uid').on(table.uid)])

export type MomentRow = typeof moments.$inferSelect

export const tables = [moments, momentCategories]
