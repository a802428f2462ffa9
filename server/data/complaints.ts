import { integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'

/** Complaints of members to the administrators. */
export const complaints = sqliteTable('complaints', {
  id: integer().primaryKey(),
  /** the member who complains */
  uid: integer().notNull(),
  /** "user", "group", "moment" or "message" */
  type: text().notNull(),
  /** the id of the member, group, moment or message */
  target: integer().notNull(),
  reason: text().notNull(),
  description: text().notNull(),
  /** paths of uploads */
  pics: text({ mode: 'json' }).$type<string[]>().notNull(),
  /** seconds */
  addtime: integer().notNull(),
})

export const tables = [complaints]
