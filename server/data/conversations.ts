import { index, integer, primaryKey, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import type { MessageSpecial } from '../../src/shared/chat'

/** Columns that a kind of message doesn't use are empty or 0. */
export const messages = sqliteTable('messages', {
  id: integer().primaryKey(),
  /** the conversation, see conversationKeys.ts */
  key: text().notNull(),
  /** the sender, 0 for a system message */
  uid: integer().notNull(),
  /** one of `kinds` in src/shared/chat.ts */
  highmode: integer().notNull(),
  /** seconds */
  addtime: integer().notNull(),
  /** its summary in lists and notifications; stored before `message`, so that lists needn't read the long text */
  preview: text().notNull(),
  /** mentioned uids joined by ",", or "all" */
  at: text().notNull().default(''),
  quote: text().notNull().default(''),
  /** the quoted message */
  quotemid: integer().notNull().default(0),
  vid: integer().notNull().default(0),
  /** path of a video's poster */
  poster: text().notNull().default(''),
  /** seconds */
  yuyintime: integer().notNull().default(0),
  /** the data of a card */
  special: text({ mode: 'json' }).$type<MessageSpecial>(),
  /** HTML text or the path of an upload */
  message: text().notNull(),
}, table => [
  index('messages_key').on(table.key),
  index('messages_key_uid').on(table.key, table.uid),
])

/** Messages that a member has deleted only for themselves. */
export const deletions = sqliteTable('deletions', {
  uid: integer().notNull(),
  mid: integer().notNull(),
}, table => [primaryKey({ columns: [table.uid, table.mid] })])

/** Voice messages that a member has listened to. */
export const playedVoices = sqliteTable('heard_voices', {
  uid: integer().notNull(),
  mid: integer().notNull(),
}, table => [primaryKey({ columns: [table.uid, table.mid] })])

/**
 * One member's state of a conversation. It exists from the first message on, or from joining the group on, so that
 * lists and counts needn't read the messages. `read`, `removed` and `cleared` hold the id of the last message that they
 * apply to.
 */
export const participants = sqliteTable('sides', {
  key: text().notNull(),
  uid: integer().notNull(),
  type: text({ enum: ['normal', 'group', 'wallet_notice', 'task_notice'] }).notNull(),
  /** the peer's uid or the group's id */
  cid: integer().notNull(),
  /** the newest message */
  last: integer().notNull().default(0),
  /** messages of others since the member last read the conversation */
  unread: integer().notNull().default(0),
  read: integer().notNull().default(0),
  /** hidden from the list until a newer message arrives */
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

/** The columns of a new message that its kind decides. */
export type NewMessage = Omit<typeof messages.$inferInsert, 'id' | 'key' | 'uid' | 'addtime' | 'preview'>

export const tables = [deletions, playedVoices, messages, participants]
