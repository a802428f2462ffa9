import type { MomentPlace } from '../../src/components/moments/moment/moment.dto'
import type { VideoAdCard } from '../../src/page-player/player.dto'
import { index, integer, primaryKey, sqliteTable, text } from 'drizzle-orm/sqlite-core'

export const PUBLIC_STATUS = 1

export const PRIVATE_STATUS = 0

/** Uploads that their members have published to the channels. */
export const shortVideos = sqliteTable('short_videos', {
  /** of the upload */
  id: integer().primaryKey(),
  uid: integer().notNull(),
  subtitle: text().notNull().default(''),
  summary: text().notNull().default(''),
  /** path of the picture that stands for it */
  poster: text().notNull(),
  /** joined by "|" */
  tags: text().notNull().default(''),
  position: text({ mode: 'json' }).$type<Omit<MomentPlace, 'status' | 'distance'>>(),
  /** 1 public, 2 in review, 0 private */
  status: integer().notNull().default(PUBLIC_STATUS),
  views: integer().notNull().default(0),
  /** what the site advertises beside it */
  advert: text({ mode: 'json' }).$type<VideoAdCard>(),
  /** seconds */
  addtime: integer().notNull(),
}, table => [index('short_videos_uid').on(table.uid)])

/** What a member has done with a video. */
export const videoMarks = sqliteTable('video_marks', {
  vid: integer().notNull(),
  uid: integer().notNull(),
  kind: text({ enum: ['seen', 'collected', 'shared'] }).notNull(),
  /** by which the member finds it among the collected ones */
  tag: text().notNull().default(''),
}, table => [primaryKey({ columns: [table.uid, table.kind, table.vid] }), index('video_marks_vid').on(table.vid)])

/** The tag that everything collected of an author gets. */
export const authorTags = sqliteTable('author_tags', {
  uid: integer().notNull(),
  author: integer().notNull(),
  tag: text().notNull(),
}, table => [primaryKey({ columns: [table.uid, table.author] })])

export type ShortVideoRow = typeof shortVideos.$inferSelect

export type VideoMark = typeof videoMarks.$inferSelect['kind']

export const tables = [shortVideos, videoMarks, authorTags]
