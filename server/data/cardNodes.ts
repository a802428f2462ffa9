import { index, integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'

/** Places of a member's card in the card pool: that of the main account, and those of further ones. Each can advertise. */
export const cardNodes = sqliteTable('card_nodes', {
  id: integer().primaryKey(),
  uid: integer().notNull(),
  /** the main account's has none */
  name: text().notNull().default(''),
  main: integer({ mode: 'boolean' }).notNull().default(false),
  /** 0 to 20; of the main account they stand with the exposure of the card */
  stars: integer().notNull().default(0),
  /** why it is frozen, until exposure of a higher level is bought for it; empty for one in use */
  frozen: text().notNull().default(''),
  /** what is left to do for an upgrade */
  upgrade: text().notNull().default(''),
  /** seconds */
  addtime: integer().notNull(),
}, table => [index('card_nodes_uid').on(table.uid)])

export const tables = [cardNodes]
