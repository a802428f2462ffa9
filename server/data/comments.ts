import type { Data } from '../base/database'
import type { Praised } from './praises'
import { index, integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import { praises } from './praises'

/** Comments and, one level deep, the answers to them. */
export const comments = sqliteTable('comments', {
  id: integer().primaryKey(),
  type: text().$type<Exclude<Praised, 'comment'>>().notNull(),
  /** of what is commented on */
  aid: integer().notNull(),
  /** the comment that is answered, 0 for none */
  cid: integer().notNull().default(0),
  uid: integer().notNull(),
  /** plain text */
  content: text().notNull(),
  /** seconds */
  addtime: integer().notNull(),
}, table => [index('comments_type_aid').on(table.type, table.aid), index('comments_cid').on(table.cid)])

export type Comment = typeof comments.$inferSelect

/** With its answers and all praises. Gives the ids that are gone. */
export function removeComment(data: Data, { id }: Comment): number[] {
  const gone = [id, ...data.rows(comments, { cid: id }).map(answer => answer.id)]
  for (const id of gone) {
    data.remove(comments, { id })
    data.remove(praises, { type: 'comment', aid: id })
  }
  return gone
}
