import type { Data } from '../base/database'
import { sql } from 'drizzle-orm'
import { index, integer, primaryKey, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import { centsText } from '../../src/shared/money'
import { now } from '../base/dates'
import { Refusal } from '../base/refusal'
import { askedBy, checkPayer, checkTaker } from './teenagers'

/*
 * The members' money. Every amount is in hundredths, of yuan as of points: 1250 is 12.50. Nothing writes these
 * accounts but `move`, so that what an account holds is always the sum of its movements, and what one loses
 * another gets:
 *
 *   move(data, { account: 'credit2', from: 1, to: 2, cents: 1250, remark: '转赠给陈默', received: '林晓雨转赠' })
 *
 * What members buy is an order: see ../orders.ts.
 */

/** The other side of whatever comes from outside or leaves; the one account that may be below zero. */
export const SITE = 0

export const accountNames = { credit2: '余额', credit1: '流量券', credit3: '佣金', network_points: '人气福袋' } as const

export type Account = keyof typeof accountNames

/** Flow tickets that a yuan buys, and that count for one wherever they pay. */
export const TICKETS_FOR_YUAN = 10

export const account = () => text({ enum: ['credit2', 'credit1', 'credit3', 'network_points'] }).notNull()

export const accounts = sqliteTable('accounts', {
  uid: integer().notNull(),
  account: account(),
  cents: integer().notNull().default(0),
}, table => [primaryKey({ columns: [table.uid, table.account] })])

/** One side of a movement; the other one has a row of its own. */
export const movements = sqliteTable('movements', {
  id: integer().primaryKey(),
  uid: integer().notNull(),
  /** the member on the other side, 0 for the site */
  peer: integer().notNull().default(0),
  account: account(),
  /** below zero for what left the account */
  cents: integer().notNull(),
  remark: text().notNull(),
  /** the order or the withdrawal that it belongs to, if any */
  tid: text().notNull().default(''),
  /** the member on whose account it came, such as somebody who was invited; 0 for none */
  about: integer().notNull().default(0),
  /** seconds */
  addtime: integer().notNull(),
}, table => [index('movements_uid_account').on(table.uid, table.account)])

export const orderStates = { unpaid: 0, paid: 1, cancelled: 2 } as const

export const orders = sqliteTable('orders', {
  tid: text().primaryKey(),
  /** who gets what it buys */
  uid: integer().notNull(),
  /** one of ../orderKinds.ts */
  kind: text().notNull(),
  title: text().notNull(),
  summary: text().notNull().default(''),
  cover: text().notNull().default(''),
  /** the page to open after the payment, unless the app knows better */
  redirect: text().notNull().default('back'),
  /** what it is priced in; "credit2" takes money from outside too */
  account: account().default('credit2'),
  cents: integer().notNull(),
  /** before the discount */
  price: integer().notNull(),
  /** what it costs in points instead, 0 when they don't buy it */
  points: integer().notNull().default(0),
  /** what its kind has to know */
  goods: text({ mode: 'json' }),
  /** lucky-bag points that the member agreed to add to a smaller payment in cash; once it is paid, those that were added */
  combined: integer().notNull().default(0),
  /** one of `orderStates` */
  status: integer().notNull().default(orderStates.unpaid),
  payer: integer().notNull().default(0),
  /** when, in seconds; 0 for not yet */
  paid: integer().notNull().default(0),
  /** the account, or the payment company */
  channel: text().notNull().default(''),
  /** seconds, like the one below; 0 for never */
  addtime: integer().notNull(),
  expires: integer().notNull().default(0),
}, table => [index('orders_uid').on(table.uid)])

export const payPasswords = sqliteTable('pay_passwords', {
  uid: integer().primaryKey(),
  hash: text().notNull().default(''),
  /** wrong ones since the last right one */
  wrong: integer().notNull().default(0),
  /** seconds */
  lockedUntil: integer().notNull().default(0),
  /** The member has proved who it is and may set another one; seconds. */
  openUntil: integer().notNull().default(0),
})

/** Prepaid cards. */
export const passcodes = sqliteTable('passcodes', {
  code: text().primaryKey(),
  cents: integer().notNull(),
  /** the member whose balance it has become */
  usedBy: integer().notNull().default(0),
})

/** Flow tickets that an order earned. */
export const ticketGrants = sqliteTable('ticket_grants', {
  tid: text().primaryKey(),
  uid: integer().notNull(),
  gid: integer().notNull(),
  cents: integer().notNull(),
  /** percent */
  ratio: integer().notNull(),
  granted: integer().notNull(),
})

export type Order = typeof orders.$inferSelect

/** What a paid order has taken, and from where; without the lucky-bag points that were added to cash. */
export function takenFor({ channel, account, cents, points, combined }: Order): { account: Account, cents: number } {
  if (channel === 'credit1')
    return { account: channel, cents: account === channel ? cents : points }
  return channel === 'network_points' ? { account: channel, cents } : { account: 'credit2', cents: cents - combined }
}

export const tables = [accounts, movements, orders, payPasswords, ticketGrants, passcodes]

/** Points are a count, everything else has two decimals. */
export const amountText = (account: Account, cents: number) => account === 'credit1' ? String(cents / 100) : centsText(cents)

export const balanceOf = (data: Data, uid: number, account: Account): number => data.find(accounts, { uid, account })?.cents ?? 0

interface Move {
  account: Account
  cents: number
  /** uids; whoever isn't named is the site */
  from?: number
  to?: number
  /** what the ledger says, on the receiver's side `received` if that reads differently */
  remark: string
  received?: string
  /** the order that it belongs to */
  tid?: string
  /** the member on whose account it comes */
  about?: number
  /** It was the receiver's own before. */
  returned?: boolean
}

type Income = Pick<Move, 'account' | 'cents'> & { uid: number }

const incomeListeners: ((data: Data, income: Income) => void)[] = []

/** For what members have done with whatever comes in. It runs in the step that brings it. */
export const onIncome = (listener: typeof incomeListeners[number]) => void incomeListeners.push(listener)

/** Refuses, before anything has changed, when there isn't enough, and for members in teenager mode. */
export function move(data: Data, { account, cents, from = SITE, to = SITE, remark, received = remark, tid = '', about = 0, returned }: Move) {
  if (!Number.isSafeInteger(cents) || cents <= 0)
    throw new RangeError(`${cents} is no amount to move`)
  data.transaction(() => {
    checkPayer(data, from)
    checkTaker(data, to)
    if (from !== SITE && balanceOf(data, from, account) < cents)
      throw new Refusal(`您的${accountNames[account]}不足`)
    const addtime = now()
    for (const [uid, peer, change, remarked] of [[from, to, -cents, remark], [to, from, cents, received]] as const) {
      data.add(movements, { uid, peer, account, cents: change, remark: remarked, tid, about, addtime })
      data.db.insert(accounts).values({ uid, account, cents: change })
        .onConflictDoUpdate({ target: [accounts.uid, accounts.account], set: { cents: sql`${accounts.cents} + ${change}` } }).run()
    }
    if (to !== SITE && !returned)
      incomeListeners.forEach(listener => listener(data, { uid: to, account, cents }))
  })
}

/** What was the member's own comes back, also when a teenager asks for it. */
export const refund = (data: Data, movement: Move) => askedBy(undefined, () => move(data, { ...movement, returned: true }))
