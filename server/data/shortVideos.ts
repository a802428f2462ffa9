import { index, integer, primaryKey, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import type { MomentPlace } from '../../src/components/moments/moment/moment.dto'
import type { VideoAdCard } from '../../src/page-player/player.dto'

export const PUBLIC_STATUS = 1

export const PRIVATE_STATUS = 0

/** Uploaded videos that members have published. */
export const shortVideos = sqliteTable('short_videos', {
  /** the id of the upload */
  id: integer().primaryKey(),
  uid: integer().notNull(),
  subtitle: text().notNull().default(''),
  summary: text().notNull().default(''),
  /** path of its poster */
  poster: text().notNull(),
  /** joined by "|" */
  tags: text().notNull().default(''),
  position: text({ mode: 'json' }).$type<Omit<MomentPlace, 'status' | 'distance'>>(),
  /** 1 public, 2 in review, 0 private */
  status: integer().notNull().default(PUBLIC_STATUS),
  views: integer().notNull().default(0),
  /** an advert of the site that is shown with the video */
  advert: text({ mode: 'json' }).$type<VideoAdCard>(),
  /** seconds */
  addtime: integer().notNull(),
}, table => [index('short_videos_uid').on(table.uid)])

/** Whether members have seen, collected or shared a video. */
export const videoMarks = sqliteTable('video_marks', {
  vid: integer().notNull(),
  uid: integer().notNull(),
  kind: text({ enum: ['seen', 'collected', 'shared'] }).notNull(),
  /** the member's tag for a collected video */
  tag: text().notNull().default(''),
}, table => [primaryKey({ columns: [table.uid, table.kind, table.vid] }), index('video_marks_vid').on(table.vid)])

/** Default tags for collected videos, by author. */
export const authorTags = sqliteTable('author_tags', {
  uid: integer().notNull(),
  author: integer().notNull(),
  tag: text().notNull(),
}, table => [primaryKey({ columns: [table.uid, table.author] })])

export type ShortVideoRow = typeof shortVideos.$inferSelect

export type VideoMark = typeof videoMarks.$inferSelect['kind']

export const tables = [shortVideos, videoMarks, authorTags]
