import { index, integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'

/** Published texts that a reviewer should look at. */
export const flaggedTexts = sqliteTable('flagged_texts', {
  id: integer().primaryKey(),
  /** who wrote it */
  uid: integer().notNull(),
  source: text({ enum: ['message', 'album', 'comment'] }).notNull(),
  /** of the message, moment or comment */
  aid: integer().notNull(),
  label: text().notNull(),
  isSuspicion: integer({ mode: 'boolean' }).notNull().default(false),
  /** as it was written, in the form in which its source keeps it */
  input: text().notNull(),
  filtered: text().notNull(),
  /** 0 until a reviewer has decided */
  status: integer().notNull().default(0),
  /** seconds */
  addtime: integer().notNull(),
}, table => [index('flagged_texts_source').on(table.source, table.aid)])

export type FlaggedText = typeof flaggedTexts.$inferSelect

export const tables = [flaggedTexts]
