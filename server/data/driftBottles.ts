import { index, integer, real, sqliteTable, text } from 'drizzle-orm/sqlite-core'

/** Bottles that members have thrown. Deleted ones still count for the daily limit. */
export const bottles = sqliteTable('bottles', {
  id: integer().primaryKey(),
  uid: integer().notNull(),
  msg: text().notNull(),
  /** paths of uploads */
  pics: text({ mode: 'json' }).$type<string[]>().notNull().default([]),
  /** who may pick it: 0 anybody, 1 men, 2 women */
  gender: integer().notNull().default(0),
  /** only for pickers in the same city */
  islimit: integer({ mode: 'boolean' }).notNull().default(false),
  /** how often it may be picked, 0 without limit */
  hits: integer().notNull().default(0),
  /** where it was thrown, null when unknown */
  lat: real(),
  lng: real(),
  addtime: integer().notNull(),
  deleted: integer({ mode: 'boolean' }).notNull().default(false),
}, table => [index('bottles_uid').on(table.uid)])

export const bottlePicks = sqliteTable('bottle_picks', {
  id: integer().primaryKey(),
  bottle: integer().notNull(),
  uid: integer().notNull(),
  addtime: integer().notNull(),
  deleted: integer({ mode: 'boolean' }).notNull().default(false),
}, table => [index('bottle_picks_uid').on(table.uid), index('bottle_picks_bottle').on(table.bottle)])

/** Members' filters for the bottles that they pick. */
export const bottleWishes = sqliteTable('bottle_wishes', {
  uid: integer().primaryKey(),
  gender: integer().notNull().default(0),
  islimit: integer().notNull().default(0),
})

export const tables = [bottles, bottlePicks, bottleWishes]
