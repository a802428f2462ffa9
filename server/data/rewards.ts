import { index, integer, primaryKey, sqliteTable, text, uniqueIndex } from 'drizzle-orm/sqlite-core'

/** Videos that members have watched to the end, as the advert service reports them. */
export const watchedVideos = sqliteTable('watched_videos', {
  id: integer().primaryKey(),
  uid: integer().notNull(),
  /** the advert unit */
  adpid: text().notNull(),
  /** what the phone gave the service for this one video */
  extra: text().notNull(),
  /** seconds */
  addtime: integer().notNull(),
  /** It has brought its reward, and brings no other one. */
  rewarded: integer({ mode: 'boolean' }).notNull().default(false),
}, table => [uniqueIndex('watched_videos_uid_extra').on(table.uid, table.extra)])

/** What members have been paid for videos. */
export const videoRewards = sqliteTable('video_rewards', {
  uid: integer().notNull(),
  /** names the attempt */
  nonce: text().notNull(),
  /** the page that showed it: "signin" or "provider" */
  source: text().notNull(),
  cents: integer().notNull(),
  /** as "2030-01-31" */
  day: text().notNull(),
  device: text().notNull(),
  address: text().notNull(),
  /** seconds */
  addtime: integer().notNull(),
}, table => [primaryKey({ columns: [table.uid, table.nonce] }), index('video_rewards_day').on(table.day)])

/** One row for each day on which a member has looked in. */
export const dailySignIns = sqliteTable('sign_ins', {
  uid: integer().notNull(),
  day: text().notNull(),
  /** days in a row, with this one */
  run: integer().notNull(),
  cents: integer().notNull(),
}, table => [primaryKey({ columns: [table.uid, table.day] })])

/** Members who have agreed that their card is advertised whenever so much credit has come in. */
export const placements = sqliteTable('placements', {
  uid: integer().primaryKey(),
  /** credit since the last time */
  earned: integer().notNull().default(0),
  /** how often that has happened */
  times: integer().notNull().default(0),
  /** until when the card shows, in seconds */
  until: integer().notNull().default(0),
})

/** What waits until its member collects it. */
export const earnings = sqliteTable('earnings', {
  uid: integer().notNull(),
  kind: text({ enum: ['commission', 'allowance', 'dividend'] }).notNull(),
  cents: integer().notNull(),
  /** why it can't be collected: a better member group or a larger advertiser's package is due first */
  limit: text({ enum: ['', 'group', 'package'] }).notNull().default(''),
}, table => [primaryKey({ columns: [table.uid, table.kind] })])

export const tables = [watchedVideos, videoRewards, dailySignIns, placements, earnings]
