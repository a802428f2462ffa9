import { index, integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'

/**
 * Places of a member's card in the card pool: one for the main account, others for additional nodes. Each can have
 * adverts of its own.
 */
export const cardNodes = sqliteTable('card_nodes', {
  id: integer().primaryKey(),
  uid: integer().notNull(),
  /** empty for the main account */
  name: text().notNull().default(''),
  main: integer({ mode: 'boolean' }).notNull().default(false),
  /** 0 to 20; those of the main account are in `exposures` */
  stars: integer().notNull().default(0),
  /** why the node is frozen until the member buys a higher level; empty when it is active */
  frozen: text().notNull().default(''),
  /** the condition for the next upgrade, as members read it */
  upgrade: text().notNull().default(''),
  /** seconds */
  addtime: integer().notNull(),
}, table => [index('card_nodes_uid').on(table.uid)])

export const tables = [cardNodes]
