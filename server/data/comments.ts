import { and, count, eq, or, sql } from 'drizzle-orm'
import { index, integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import type { Data } from '../base/database'
import type { Praised } from './praises'

/** Comments and answers to them; answers have no answers of their own. */
export const comments = sqliteTable('comments', {
  id: integer().primaryKey(),
  type: text().$type<Exclude<Praised, 'comment'>>().notNull(),
  /** the id of the moment or short video */
  aid: integer().notNull(),
  /** the comment that this one answers, 0 for none */
  cid: integer().notNull().default(0),
  uid: integer().notNull(),
  /** plain text */
  content: text().notNull(),
  /** -1 refused, 0 in review, 1 published */
  status: integer().notNull().default(1),
  /** seconds */
  addtime: integer().notNull(),
}, table => [index('comments_type_aid').on(table.type, table.aid), index('comments_cid').on(table.cid)])

export const tables = [comments]

export type Comment = typeof comments.$inferSelect

/** A condition for queries: unpublished comments are only visible to their authors, who may delete them. */
export const readableBy = (uid = 0) => or(eq(comments.status, 1), eq(comments.uid, uid))

/** The number of comments and answers that everybody can read. */
export function countComments({ db }: Data, type: Comment['type'], aid: number): number {
  const isShown = sql`(${comments.cid} = 0 OR ${comments.cid} IN (SELECT id FROM comments WHERE status = 1))`
  const shown = db.select({ count: count() }).from(comments).where(and(eq(comments.type, type), eq(comments.aid, aid), eq(comments.status, 1), isShown)).get()
  return shown?.count ?? 0
}
