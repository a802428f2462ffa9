import { index, integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'

/** Pictures that members keep to send them again and again. */
export const faces = sqliteTable('faces', {
  id: integer().primaryKey(),
  uid: integer().notNull(),
  /** of the upload */
  path: text().notNull(),
}, table => [index('faces_uid').on(table.uid)])

export const tables = [faces]
