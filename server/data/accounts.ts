import { index, integer, primaryKey, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import { centsText } from '../../src/shared/money'
import type { Data } from '../base/database'

/*
 * The members' money. Every amount is in hundredths, of yuan as well as of points: 1250 is 12.50. Only `move` in
 * ../money/ledger.ts writes these two tables.
 */

/**
 * The uid of the site's own accounts, the other side of deposits and withdrawals. Only their balance may be negative.
 */
export const SITE = 0

export const accountNames = { credit2: '余额', credit1: '流量券', credit3: '佣金', network_points: '人气福袋' } as const

export type Account = keyof typeof accountNames

/** One yuan is worth this many flow tickets, whether members buy tickets or pay with them. */
export const TICKETS_FOR_YUAN = 10

export const accountColumn = () => text({ enum: ['credit2', 'credit1', 'credit3', 'network_points'] }).notNull()

export const accounts = sqliteTable('accounts', {
  uid: integer().notNull(),
  account: accountColumn(),
  cents: integer().notNull().default(0),
}, table => [primaryKey({ columns: [table.uid, table.account] })])

/** Each movement of money has two rows, one for either side. */
export const movements = sqliteTable('movements', {
  id: integer().primaryKey(),
  uid: integer().notNull(),
  /** the member on the other side, 0 for the site */
  peer: integer().notNull().default(0),
  account: accountColumn(),
  /** below zero for what left the account */
  cents: integer().notNull(),
  remark: text().notNull(),
  /** the order or the withdrawal that it belongs to, if any */
  tid: text().notNull().default(''),
  /** the member whose action caused it, such as an invited member's purchase; 0 for none */
  about: integer().notNull().default(0),
  /** seconds */
  addtime: integer().notNull(),
}, table => [index('movements_uid_account').on(table.uid, table.account)])

export const tables = [accounts, movements]

/** Flow tickets are shown as a whole number, everything else with two decimals. */
export const amountText = (account: Account, cents: number) => account === 'credit1' ? String(cents / 100) : centsText(cents)

export const balanceOf = (data: Data, uid: number, account: Account): number => data.find(accounts, { uid, account })?.cents ?? 0
