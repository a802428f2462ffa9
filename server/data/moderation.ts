import { index, integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'

/** Published texts with sensitive words, which a reviewer checks. */
export const flaggedTexts = sqliteTable('flagged_texts', {
  id: integer().primaryKey(),
  /** the author */
  uid: integer().notNull(),
  source: text({ enum: ['message', 'album', 'comment'] }).notNull(),
  /** of the message, moment or comment */
  aid: integer().notNull(),
  label: text().notNull(),
  isSuspicion: integer({ mode: 'boolean' }).notNull().default(false),
  /** the original text, in the format of its source (HTML for messages and moments) */
  input: text().notNull(),
  filtered: text().notNull(),
  /** 0 until a reviewer has decided */
  status: integer().notNull().default(0),
  /** seconds */
  addtime: integer().notNull(),
}, table => [index('flagged_texts_source').on(table.source, table.aid)])

export type FlaggedText = typeof flaggedTexts.$inferSelect

export const tables = [flaggedTexts]
