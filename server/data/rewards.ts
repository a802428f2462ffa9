import { index, integer, primaryKey, sqliteTable, text, uniqueIndex } from 'drizzle-orm/sqlite-core'

/** Rewarded videos that the advert service has reported as watched to the end. */
export const watchedVideos = sqliteTable('watched_videos', {
  id: integer().primaryKey(),
  uid: integer().notNull(),
  /** the advert unit */
  adpid: text().notNull(),
  /** the text that the phone gave the advert service to identify the video */
  extra: text().notNull(),
  /** seconds */
  addtime: integer().notNull(),
  /** whether its reward was paid, which happens once */
  rewarded: integer({ mode: 'boolean' }).notNull().default(false),
}, table => [uniqueIndex('watched_videos_uid_extra').on(table.uid, table.extra)])

/** Rewards that were paid for videos. */
export const videoRewards = sqliteTable('video_rewards', {
  uid: integer().notNull(),
  /** identifies the attempt */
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

/** Members' daily check-ins on the reward page, one row per day. */
export const dailyCheckIns = sqliteTable('sign_ins', {
  uid: integer().notNull(),
  day: text().notNull(),
  /** consecutive days, this one included */
  run: integer().notNull(),
  cents: integer().notNull(),
}, table => [primaryKey({ columns: [table.uid, table.day] })])

/** Members whose card is advertised automatically each time they have earned a certain amount of credit. */
export const placements = sqliteTable('placements', {
  uid: integer().primaryKey(),
  /** credit earned since the last advert */
  earned: integer().notNull().default(0),
  /** the number of adverts so far */
  times: integer().notNull().default(0),
  /** when the current advert ends, in seconds */
  until: integer().notNull().default(0),
})

/** Earnings that members have yet to collect. */
export const earnings = sqliteTable('earnings', {
  uid: integer().notNull(),
  kind: text({ enum: ['commission', 'allowance', 'dividend'] }).notNull(),
  cents: integer().notNull(),
  /**
   * what the member needs first: a better member group or a larger advert package; empty when the earnings can be
   * collected
   */
  limit: text({ enum: ['', 'group', 'package'] }).notNull().default(''),
}, table => [primaryKey({ columns: [table.uid, table.kind] })])

export const tables = [watchedVideos, videoRewards, dailyCheckIns, placements, earnings]
