import { index, integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'

/** Links that members show on their card or send to others. */
export const linkPages = sqliteTable('link_pages', {
  id: integer().primaryKey(),
  uid: integer().notNull(),
  name: text().notNull(),
  url: text().notNull(),
  /** an upload, empty for none */
  pic: text().notNull().default(''),
  icon: text().notNull().default(''),
  displayorder: integer().notNull().default(0),
  ismenu: integer().notNull().default(0),
  /** 0 under review, 1 approved */
  status: integer().notNull().default(1),
}, table => [index('link_pages_uid').on(table.uid)])

export const tables = [linkPages]
