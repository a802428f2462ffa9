import { index, integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'

/** Memorable account numbers for sale. */
export const cuteNumbers = sqliteTable('cute_numbers', {
  id: integer().primaryKey(),
  numbers: text().notNull(),
  cents: integer().notNull(),
  /** the buyer, 0 for none */
  uid: integer().notNull().default(0),
}, table => [index('cute_numbers_uid').on(table.uid)])

export const tables = [cuteNumbers]
