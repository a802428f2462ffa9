import { index, integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'

/** Names that members give to some of those whom they follow. Who carries one is said where they are followed. */
export const followLabels = sqliteTable('follow_labels', {
  id: integer().primaryKey(),
  uid: integer().notNull(),
  name: text().notNull(),
}, table => [index('follow_labels_uid').on(table.uid)])

export const tables = [followLabels]
