import { index, integer, sqliteTable, text, uniqueIndex } from 'drizzle-orm/sqlite-core'
import { declare } from './declared'

/** What members have put among their favourites. */
export const collections = sqliteTable('collections', {
  id: integer().primaryKey(),
  uid: integer().notNull(),
  type: text().$type<'album' | 'message'>().notNull(),
  /** of what was kept */
  aid: integer().notNull(),
  /** what the member calls it */
  name: text().notNull().default(''),
  /** seconds */
  addtime: integer().notNull(),
}, table => [uniqueIndex('collections_uid_type_aid').on(table.uid, table.type, table.aid), index('collections_uid').on(table.uid)])

export type Collection = typeof collections.$inferSelect

export const collectionTables = [declare(collections)]
