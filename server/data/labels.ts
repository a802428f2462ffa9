import { index, integer, primaryKey, sqliteTable, text } from 'drizzle-orm/sqlite-core'

/** Members' labels for their friends. */
export const friendLabels = sqliteTable('friend_labels', {
  id: integer().primaryKey(),
  uid: integer().notNull(),
  name: text().notNull(),
  /** "direct_fans" for the label that the server maintains, empty for members' own */
  system_key: text().notNull().default(''),
  /** the position in the list of labels */
  place: integer().notNull().default(0),
}, table => [index('friend_labels_uid').on(table.uid)])

export const labelledFriends = sqliteTable('labelled_friends', {
  label: integer().notNull(),
  fuid: integer().notNull(),
}, table => [primaryKey({ columns: [table.label, table.fuid] })])

export const tables = [friendLabels, labelledFriends]
