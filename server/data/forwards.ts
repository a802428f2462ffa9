import { index, integer, primaryKey, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import type { ChatMessage } from '../../src/shared/chat'

/** Ids of completed forward requests, since a phone that got no reply repeats its request. */
export const forwardRequests = sqliteTable('forward_requests', {
  uid: integer().notNull(),
  request: text().notNull(),
  /** seconds */
  addtime: integer().notNull(),
}, table => [
  primaryKey({ columns: [table.uid, table.request] }),
  index('forward_requests_addtime').on(table.addtime),
])

/** Snapshots of the messages that were forwarded together. They are stored apart, since chats only show a summary. */
export const forwardRecords = sqliteTable('forward_records', {
  id: integer().primaryKey(),
  snapshot: text({ mode: 'json' }).$type<ChatMessage[]>().notNull(),
})

export const tables = [forwardRequests, forwardRecords]
