import { index, integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import type { SocketEvent } from './outbox'

/** Events that the member's phone hasn't acknowledged yet. */
export const waitingEvents = sqliteTable('waiting_events', {
  id: integer().primaryKey(),
  uid: integer().notNull(),
  event: text({ mode: 'json' }).$type<SocketEvent>().notNull(),
  /** milliseconds */
  at: integer().notNull(),
}, table => [
  index('waiting_events_uid').on(table.uid),
  index('waiting_events_at').on(table.at),
])

export const outboxTables = [waitingEvents]
