import type { MessageSpecial } from '../../src/shared/chat'
import { index, integer, primaryKey, sqliteTable, text } from 'drizzle-orm/sqlite-core'

/** What most messages don't have is empty or 0. */
export const messages = sqliteTable('messages', {
  id: integer().primaryKey(),
  /** of the conversation, see keys.ts */
  key: text().notNull(),
  /** the sender, 0 for a line of the system */
  uid: integer().notNull(),
  /** one of `kinds` */
  highmode: integer().notNull(),
  /** seconds */
  addtime: integer().notNull(),
  /** the line that stands for it in lists and notices, before the long text, so that a list reads little */
  preview: text().notNull(),
  /** mentioned uids joined by ",", or "all" */
  at: text().notNull().default(''),
  quote: text().notNull().default(''),
  /** the quoted message */
  quotemid: integer().notNull().default(0),
  vid: integer().notNull().default(0),
  /** path of a video's picture */
  poster: text().notNull().default(''),
  /** seconds */
  yuyintime: integer().notNull().default(0),
  /** what a card shows */
  special: text({ mode: 'json' }).$type<MessageSpecial>(),
  /** HTML text or the path of an upload */
  message: text().notNull(),
}, table => [
  index('messages_key').on(table.key),
  index('messages_key_uid').on(table.key, table.uid),
])

/** Messages that a member has deleted for himself; the others still have them. */
export const deletions = sqliteTable('deletions', {
  uid: integer().notNull(),
  mid: integer().notNull(),
}, table => [primaryKey({ columns: [table.uid, table.mid] })])

/** Voice messages that a member has listened to. */
export const heardVoices = sqliteTable('heard_voices', {
  uid: integer().notNull(),
  mid: integer().notNull(),
}, table => [primaryKey({ columns: [table.uid, table.mid] })])

/**
 * A member's state in a conversation: one row for each participant, created with the first message or on joining the
 * group. It keeps lists and unread counts from scanning the messages. `read`, `removed` and `cleared` are ids of the
 * last message that they cover.
 */
export const participants = sqliteTable('sides', {
  key: text().notNull(),
  uid: integer().notNull(),
  type: text({ enum: ['normal', 'group', 'wallet_notice', 'task_notice'] }).notNull(),
  /** the peer's uid or the group's id */
  cid: integer().notNull(),
  /** the newest message */
  last: integer().notNull().default(0),
  /** how many messages of others came since the member read here */
  unread: integer().notNull().default(0),
  read: integer().notNull().default(0),
  /** taken out of the list, until something new arrives */
  removed: integer().notNull().default(0),
  /** deleted for this member */
  cleared: integer().notNull().default(0),
  pinned: integer({ mode: 'boolean' }).notNull().default(false),
  /** arrives without a sound */
  muted: integer({ mode: 'boolean' }).notNull().default(false),
}, table => [
  primaryKey({ columns: [table.key, table.uid] }),
  index('sides_uid').on(table.uid),
])

export type Message = typeof messages.$inferSelect
export type Participant = typeof participants.$inferSelect

/** What its writer decides about a message. */
export type NewMessage = Omit<typeof messages.$inferInsert, 'id' | 'key' | 'uid' | 'addtime' | 'preview'>

export const tables = [deletions, heardVoices, messages, participants]
