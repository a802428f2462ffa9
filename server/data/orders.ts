import { index, integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import { type Account, accountColumn } from './accounts'

export const orderStates = { unpaid: 0, paid: 1, cancelled: 2 } as const

export const orders = sqliteTable('orders', {
  tid: text().primaryKey(),
  /** the member who gets the goods */
  uid: integer().notNull(),
  /** a key of `orderKinds`, see ../money/orderKinds.ts */
  kind: text().notNull(),
  title: text().notNull(),
  summary: text().notNull().default(''),
  cover: text().notNull().default(''),
  /** the page that the app opens after the payment, unless it chooses another one */
  redirect: text().notNull().default('back'),
  /** the account that its price is in; for "credit2" members may also pay through a payment company */
  account: accountColumn().default('credit2'),
  cents: integer().notNull(),
  /** before the discount */
  price: integer().notNull(),
  /** the price in flow tickets, in hundredths; 0 when it can't be paid with them */
  points: integer().notNull().default(0),
  /** the details that its kind needs to deliver it */
  goods: text({ mode: 'json' }),
  /** the part of the price in lucky-bag points, in hundredths: chosen by the buyer before the payment, paid after it */
  combined: integer().notNull().default(0),
  /** one of `orderStates` */
  status: integer().notNull().default(orderStates.unpaid),
  payer: integer().notNull().default(0),
  /** seconds; 0 for not yet */
  paid: integer().notNull().default(0),
  /** the account or the payment company that it was paid with */
  channel: text().notNull().default(''),
  /** seconds, like the one below; 0 for never */
  addtime: integer().notNull(),
  expires: integer().notNull().default(0),
}, table => [index('orders_uid').on(table.uid)])

export const tables = [orders]

export type Order = typeof orders.$inferSelect

/** Which account has paid an order, and how much of it; without the lucky-bag points in `combined`. */
export function takenFor({ channel, account, cents, points, combined }: Order): { account: Account, cents: number } {
  if (channel === 'credit1')
    return { account: channel, cents: account === channel ? cents : points }
  return channel === 'network_points' ? { account: channel, cents } : { account: 'credit2', cents: cents - combined }
}
