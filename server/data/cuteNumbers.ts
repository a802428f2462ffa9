import { index, integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'

/** Account numbers for sale. */
export const cuteNumbers = sqliteTable('cute_numbers', {
  id: integer().primaryKey(),
  numbers: text().notNull(),
  cents: integer().notNull(),
  /** who has bought it, 0 for nobody */
  uid: integer().notNull().default(0),
}, table => [index('cute_numbers_uid').on(table.uid)])

export const tables = [cuteNumbers]
