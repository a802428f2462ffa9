import { index, integer, primaryKey, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import { declare } from '../base/declared'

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

const sampleLabels = () => [
  { id: 1, uid: 1, name: '爬山搭子', place: 1 },
  { id: 2, uid: 1, name: '邻居', place: 2 },
]

const sampleLabelled = () => [[1, 2], [1, 3], [2, 4]].map(([label = 0, fuid = 0]) => ({ label, fuid }))

export const tables = [declare(friendLabels, sampleLabels), declare(labelledFriends, sampleLabelled)]
