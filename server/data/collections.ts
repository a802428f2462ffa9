import { index, integer, sqliteTable, text, uniqueIndex } from 'drizzle-orm/sqlite-core'
import type { Data } from '../base/database'
import { now } from '../base/dates'

/** Members' favourites. */
export const collections = sqliteTable('collections', {
  id: integer().primaryKey(),
  uid: integer().notNull(),
  type: text().$type<'album' | 'message'>().notNull(),
  /** the id of the moment or message */
  aid: integer().notNull(),
  /** the member's own name for it */
  name: text().notNull().default(''),
  /** seconds */
  addtime: integer().notNull(),
}, table => [uniqueIndex('collections_uid_type_aid').on(table.uid, table.type, table.aid), index('collections_uid').on(table.uid)])

export type Collection = typeof collections.$inferSelect

/** Does nothing when the member has it among the favourites already. */
export function addToCollections({ db }: Data, uid: number, type: Collection['type'], aid: number) {
  db.insert(collections).values({ uid, type, aid, addtime: now() }).onConflictDoNothing().run()
}

export const tables = [collections]
