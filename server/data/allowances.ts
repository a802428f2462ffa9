import { integer, primaryKey, sqliteTable, text } from 'drizzle-orm/sqlite-core'

/** Counts how often members use a feature per day that is limited. */
const dailyUsageTable = (name: string) => sqliteTable(name, {
  uid: integer().notNull(),
  /** as "2030-01-31" */
  day: text().notNull(),
  used: integer().notNull().default(0),
}, table => [primaryKey({ columns: [table.uid, table.day] })])

/** Selecting all friends at once, and refreshing a group for free. */
export const groupRefreshUsage = dailyUsageTable('group_allowances')

/** Sending a message to many friends at once. */
export const massMessageUsage = dailyUsageTable('mass_sendings')

export const tables = [groupRefreshUsage, massMessageUsage]
