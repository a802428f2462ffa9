/*
 * Stores one row per sticker with its upload's path, and the index finds a member's stickers.
 */
import { index, integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'

/** Members' own stickers. */
export const faces = sqliteTable('faces', {
  id: integer().primaryKey(),
  uid: integer().notNull(),
  /** of the upload */
  path: text().notNull(),
}, table => [index('faces_uid').on(table.uid)])

export const tables = [faces]
