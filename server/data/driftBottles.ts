import { index, integer, real, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import { now } from '../base/dates'
import { declare } from '../base/declared'
import { neighbours } from './neighbours'
import { samplePictures } from './samples'

/** What members have thrown into the sea. A deleted one still counts for its day. */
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
  /** where it was thrown, if that is known */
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

/** Whose bottles a member wants to pick. */
export const bottleWishes = sqliteTable('bottle_wishes', {
  uid: integer().primaryKey(),
  gender: integer().notNull().default(0),
  islimit: integer().notNull().default(0),
})

const notes = [
  '今天在湖边看到一只白鹭，想把这份安静分给捡到瓶子的人。',
  '有没有人也喜欢清晨五点的城市？',
  '刚搬来这里，想认识会做饭的朋友，我负责洗碗。',
  '如果你捡到这个瓶子，祝你今天一切顺利。',
  '推荐一首歌给你：雨天适合听的那种。',
  '正在学吉他，弹得很难听，但是很开心。',
  '养了一只叫“土豆”的猫，它今天又打翻了水杯。',
  '周末想去爬山，缺一个会拍照的队友。',
  '写给一年后的自己：你还在坚持跑步吗？',
]

const HOUR = 3600

const samples = () => Array.from({ length: 27 }, (_, index) => ({
  uid: index % 3 ? neighbours[index % neighbours.length]!.uid : 2 + index % 6,
  msg: notes[index % notes.length]!,
  pics: index % 4 ? [] : [samplePictures[index % samplePictures.length]!.file],
  lat: 30.25,
  lng: 120.15,
  addtime: now() - (index + 25) * HOUR,
}))

export const tables = [declare(bottles, samples), declare(bottlePicks), declare(bottleWishes)]
