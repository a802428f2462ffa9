import { index, integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'

/** Members' labels for those whom they follow. The column `follows.label` assigns them. */
export const followLabels = sqliteTable('follow_labels', {
  id: integer().primaryKey(),
  uid: integer().notNull(),
  name: text().notNull(),
}, table => [index('follow_labels_uid').on(table.uid)])

export const tables = [followLabels]
