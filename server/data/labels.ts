import { index, integer, primaryKey, sqliteTable, text } from 'drizzle-orm/sqlite-core'

/** Names that members give to some of their friends together. */
export const friendLabels = sqliteTable('friend_labels', {
  id: integer().primaryKey(),
  uid: integer().notNull(),
  name: text().notNull(),
  /** "direct_fans" for the one that the server keeps */
  system_key: text().notNull().default(''),
  /** Labels stand in this order, new ones at the end. */
  place: integer().notNull().default(0),
}, table => [index('friend_labels_uid').on(table.uid)])

export const labelledFriends = sqliteTable('labelled_friends', {
  label: integer().notNull(),
  fuid: integer().notNull(),
}, table => [primaryKey({ columns: [table.label, table.fuid] })])

export const tables = [friendLabels, labelledFriends]
