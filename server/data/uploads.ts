import { integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import { declare } from './declared'

/** The files that members have sent. */
export const uploads = sqliteTable('uploads', {
  id: integer().primaryKey(),
  /** 0 for a visitor who is about to register */
  uid: integer().notNull(),
  /** the name in the folder of uploads */
  path: text().notNull(),
})

export const uploadTables = [declare(uploads)]
