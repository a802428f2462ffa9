import { integer, sqliteTable } from 'drizzle-orm/sqlite-core'

/** Members whose card is shown before others. */
export const exposures = sqliteTable('exposures', {
  uid: integer().primaryKey(),
  /** 1 to 20; they stay when the time is over */
  stars: integer().notNull().default(0),
  /** seconds */
  until: integer().notNull().default(0),
  /** how often the card is still shown before others, whatever the time */
  showings: integer().notNull().default(0),
})

export const tables = [exposures]
