import { index, integer, sqliteTable, text, uniqueIndex } from 'drizzle-orm/sqlite-core'
import type { Data } from '../base/database'

/** What can be liked: a moment, a short video, a comment on either. */
export type Praised = 'album' | 'mvideo' | 'comment'

export const praises = sqliteTable('praises', {
  id: integer().primaryKey(),
  type: text().$type<Praised>().notNull(),
  /** the id of the moment, short video or comment */
  aid: integer().notNull(),
  uid: integer().notNull(),
}, table => [
  uniqueIndex('praises_type_aid_uid').on(table.type, table.aid, table.uid),
  index('praises_uid').on(table.uid),
])

export const tables = [praises]

/** Adds or removes a member's like. Returns whether there is one now. */
export function togglePraise(data: Data, type: Praised, aid: number, uid: number): boolean {
  const withdrawn = data.remove(praises, { type, aid, uid })
  if (!withdrawn)
    data.add(praises, { type, aid, uid })
  return !withdrawn
}

/** A count as members read it, such as "1.2万" for 12345. */
export function countText(count: number): string {
  return count < 10_000 ? String(count) : `${Math.floor(count / 1000) / 10}万`
}
