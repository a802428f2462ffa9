import { index, integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'

/** Stores only hashes of the credentials, so that nobody can sign in with a copy of the database. */
export const sessions = sqliteTable('sessions', {
  token: text().primaryKey(),
  uid: integer().notNull(),
  id: text().notNull(),
  signature: text().notNull(),
  /** the phone's id at the push service */
  clientid: text().notNull().default(''),
  /** why the session has ended, shown on a phone that still uses it; empty while it is valid */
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
