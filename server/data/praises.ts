import type { Data } from '../base/database'
import { index, integer, sqliteTable, text, uniqueIndex } from 'drizzle-orm/sqlite-core'

/** What can be praised: a moment, a short video, a comment of either. */
export type Praised = 'album' | 'mvideo' | 'comment'

export const praises = sqliteTable('praises', {
  id: integer().primaryKey(),
  type: text().$type<Praised>().notNull(),
  /** of what is praised */
  aid: integer().notNull(),
  uid: integer().notNull(),
}, table => [
  uniqueIndex('praises_type_aid_uid').on(table.type, table.aid, table.uid),
  index('praises_uid').on(table.uid),
])

export const tables = [praises]

/** Takes a praise back when there is one. True when it stands now. */
export function togglePraise(data: Data, type: Praised, aid: number, uid: number): boolean {
  const withdrawn = data.remove(praises, { type, aid, uid })
  if (!withdrawn)
    data.add(praises, { type, aid, uid })
  return !withdrawn
}

/** A count as members read it: 12345 is "1.2万". */
export function countText(count: number): string {
  return count < 10_000 ? String(count) : `${Math.floor(count / 1000) / 10}万`
}
