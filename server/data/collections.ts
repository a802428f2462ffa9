import type { Data } from '../base/database'
import { index, integer, sqliteTable, text, uniqueIndex } from 'drizzle-orm/sqlite-core'
import { now } from '../base/dates'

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

/** Kept twice, it is there once. */
export function addToCollections({ db }: Data, uid: number, type: Collection['type'], aid: number) {
  db.insert(collections).values({ uid, type, aid, addtime: now() }).onConflictDoNothing().run()
}

export const tables = [collections]
