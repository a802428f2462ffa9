import { integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'

/** Codes of prepaid cards. */
export const passcodes = sqliteTable('passcodes', {
  code: text().primaryKey(),
  cents: integer().notNull(),
  /** the member who has redeemed it, 0 for nobody */
  usedBy: integer().notNull().default(0),
})

export const tables = [passcodes]
