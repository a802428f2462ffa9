import { index, integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'

/** Holds digests only: nobody who reads the stored data can sign in with it. */
export const sessions = sqliteTable('sessions', {
  token: text().primaryKey(),
  uid: integer().notNull(),
  id: text().notNull(),
  signature: text().notNull(),
  /** the phone's address at the push service */
  clientid: text().notNull().default(''),
  /** why it no longer counts, told to the phone that still uses it; empty while it does */
  ended: text().notNull().default(''),
  /** seconds */
  addtime: integer().notNull(),
}, table => [
  index('sessions_uid').on(table.uid),
  index('sessions_signature').on(table.signature),
  index('sessions_clientid').on(table.clientid),
])

export type Session = typeof sessions.$inferSelect

export const tables = [sessions]
