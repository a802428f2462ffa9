import { integer, primaryKey, sqliteTable, text } from 'drizzle-orm/sqlite-core'

/** How often members have done today what they may do a few times a day. */
const dailyUsageTable = (name: string) => sqliteTable(name, {
  uid: integer().notNull(),
  /** as "2030-01-31" */
  day: text().notNull(),
  used: integer().notNull().default(0),
}, table => [primaryKey({ columns: [table.uid, table.day] })])

/** Choosing all friends at once, refreshing a group for nothing. */
export const groupRefreshUsage = dailyUsageTable('group_allowances')

/** Writing to many friends at once. */
export const massMessageUsage = dailyUsageTable('mass_sendings')

export const tables = [groupRefreshUsage, massMessageUsage]
