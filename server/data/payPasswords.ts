import { integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'

export const payPasswords = sqliteTable('pay_passwords', {
  uid: integer().primaryKey(),
  hash: text().notNull().default(''),
  /** failed attempts since the last correct one */
  wrong: integer().notNull().default(0),
  /** seconds */
  lockedUntil: integer().notNull().default(0),
  /** until when the member, having proved their identity, may set a new one; seconds */
  openUntil: integer().notNull().default(0),
})

export const tables = [payPasswords]
