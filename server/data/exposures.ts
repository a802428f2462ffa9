import { integer, sqliteTable } from 'drizzle-orm/sqlite-core'

/** Members who have paid to have their card shown before others. */
export const exposures = sqliteTable('exposures', {
  uid: integer().primaryKey(),
  /** 1 to 20; kept after the exposure has ended */
  stars: integer().notNull().default(0),
  /** seconds */
  until: integer().notNull().default(0),
  /** how often the card is still shown before others, also after `until` */
  showings: integer().notNull().default(0),
})

export const tables = [exposures]
