import { index, integer, primaryKey, sqliteTable, text } from 'drizzle-orm/sqlite-core'

/**
 * Points of the reward feed: for watching videos, for staying in the feed, and for videos that invited members watch.
 */
export const contributions = sqliteTable('contributions', {
  id: integer().primaryKey(),
  uid: integer().notNull(),
  kind: text({ enum: ['video', 'stay', 'team'] }).notNull(),
  points: integer().notNull(),
  /** the invited member who watched the video, 0 for the member's own */
  from: integer().notNull().default(0),
  /** counts the videos of a day, from 1 */
  video: integer().notNull().default(0),
  /** doesn't count until the member has watched as many videos that day as the invited member */
  frozen: integer({ mode: 'boolean' }).notNull().default(false),
  /** seconds */
  addtime: integer().notNull(),
}, table => [index('contributions_uid_kind_addtime').on(table.uid, table.kind, table.addtime)])

/** Videos of the feed whose points are paid as soon as the advert service reports them. */
export const videoClaims = sqliteTable('video_claims', {
  uid: integer().notNull(),
  /** identifies the video at the advert service: a token of this server, or a text that the phone has made up */
  extra: text().notNull(),
  points: integer().notNull(),
  paid: integer({ mode: 'boolean' }).notNull().default(false),
}, table => [primaryKey({ columns: [table.uid, table.extra] })])

/** When members began to stay in the feed for the next reward, in seconds. */
export const stays = sqliteTable('stays', {
  uid: integer().primaryKey(),
  since: integer().notNull(),
})

export const tables = [contributions, videoClaims, stays]
