import { integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'

/** Flow tickets that members were given for red packets to groups, by the order that paid for the packet. */
export const ticketGrants = sqliteTable('ticket_grants', {
  tid: text().primaryKey(),
  uid: integer().notNull(),
  gid: integer().notNull(),
  /** what the order cost */
  cents: integer().notNull(),
  /** flow tickets for every 100 yuan */
  ratio: integer().notNull(),
  /** a number of tickets */
  granted: integer().notNull(),
})

export const tables = [ticketGrants]
