import type { ChatMessage } from '../../src/shared/chat'
import { index, integer, primaryKey, sqliteTable, text } from 'drizzle-orm/sqlite-core'

/** What has been passed on already: a phone that got no answer asks again under the same id. */
export const forwardRequests = sqliteTable('forward_requests', {
  uid: integer().notNull(),
  request: text().notNull(),
  /** seconds */
  addtime: integer().notNull(),
}, table => [
  primaryKey({ columns: [table.uid, table.request] }),
  index('forward_requests_addtime').on(table.addtime),
])

/** The messages of a merged record as they were then. They are long, and lists and chats only show its head. */
export const forwardRecords = sqliteTable('forward_records', {
  id: integer().primaryKey(),
  snapshot: text({ mode: 'json' }).$type<ChatMessage[]>().notNull(),
})

export const tables = [forwardRequests, forwardRecords]
