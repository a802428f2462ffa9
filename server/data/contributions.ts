import { index, integer, primaryKey, sqliteTable, text } from 'drizzle-orm/sqlite-core'

/** Points that members have earned in the reward feed: by videos of their own, by staying, and by the videos of those whom they have invited. */
export const contributions = sqliteTable('contributions', {
  id: integer().primaryKey(),
  uid: integer().notNull(),
  kind: text({ enum: ['video', 'stay', 'team'] }).notNull(),
  points: integer().notNull(),
  /** whose video it was, if not the member's own */
  from: integer().notNull().default(0),
  /** the number of the video on its day */
  video: integer().notNull().default(0),
  /** Doesn't count yet: the member has watched fewer videos that day than the one from whom it comes. */
  frozen: integer({ mode: 'boolean' }).notNull().default(false),
  /** seconds */
  addtime: integer().notNull(),
}, table => [index('contributions_uid_kind_addtime').on(table.uid, table.kind, table.addtime)])

/** Videos of the feed for which members are to get points as soon as the advert service has reported them. */
export const videoClaims = sqliteTable('video_claims', {
  uid: integer().notNull(),
  /** what the phone gives the advert service for this one video: a token of ours, or a text of its own */
  extra: text().notNull(),
  points: integer().notNull(),
  paid: integer({ mode: 'boolean' }).notNull().default(false),
}, table => [primaryKey({ columns: [table.uid, table.extra] })])

/** Since when members have stayed for the next reward, in seconds. */
export const stays = sqliteTable('stays', {
  uid: integer().primaryKey(),
  since: integer().notNull(),
})

export const tables = [contributions, videoClaims, stays]
