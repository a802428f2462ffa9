import { eq, sum } from 'drizzle-orm'
import { index, integer, sqliteTable, text, uniqueIndex } from 'drizzle-orm/sqlite-core'
import type { Data } from '../base/database'

/** The new friends that an advertiser looks for; 0 and empty texts don't filter. */
export interface FriendFilters {
  crowd: number
  /** minimum and maximum age in years */
  ages: [number, number] | null
  gender: number
  province: string
  city: string
  dist: string
  /** the friend label that the advertiser puts on them */
  label: number
}

/** Packages that members have bought to show their card in the advert slots. */
export const adverts = sqliteTable('adverts', {
  id: integer().primaryKey(),
  uid: integer().notNull(),
  /** the name of the package when it was bought */
  name: text().notNull(),
  /** the card node that it was bought for, 0 for none */
  node: integer().notNull().default(0),
  cents: integer().notNull(),
  exposure: integer().notNull(),
  /** how often the card has been shown, up to `exposure` */
  shown: integer().notNull().default(0),
  /** the number of new friends that it includes, and how many were found so far */
  leads: integer().notNull().default(0),
  found: integer().notNull().default(0),
  /** null once the server has searched for friends */
  filters: text({ mode: 'json' }).$type<FriendFilters>(),
  /** seconds */
  addtime: integer().notNull(),
}, table => [index('adverts_uid').on(table.uid)])

export const rewardStates = { claimed: 0, submitted: 1, rewarded: 2, rejected: 3 } as const

/** Rewards for members who add an advertiser in WeChat and prove it with screenshots. */
export const addRewards = sqliteTable('add_rewards', {
  id: integer().primaryKey(),
  advertiser: integer().notNull(),
  uid: integer().notNull(),
  /** one of `rewardStates` */
  status: integer().notNull().default(rewardStates.claimed),
  /** paths of pictures */
  screenshot: text().notNull().default(''),
  screenshot2: text().notNull().default(''),
  /** flow tickets */
  tickets: integer().notNull(),
  reason: text().notNull().default(''),
  /** approved automatically, since the advertiser didn't check it in time */
  automatic: integer({ mode: 'boolean' }).notNull().default(false),
  /** seconds, like the times below; 0 for not yet */
  addtime: integer().notNull(),
  submitted: integer().notNull().default(0),
  audited: integer().notNull().default(0),
}, table => [uniqueIndex('add_rewards_advertiser_uid').on(table.advertiser, table.uid), index('add_rewards_uid').on(table.uid)])

/** Lucky-bag points that the site gives its advertisers every day. */
export const dividends = sqliteTable('dividends', {
  id: integer().primaryKey(),
  uid: integer().notNull(),
  /** as "2030-01-31" */
  day: text().notNull(),
  /** "A" for those who advertise most */
  group_key: text().notNull(),
  cents: integer().notNull(),
  /** seconds; 0 until the member has claimed it */
  claimed: integer().notNull().default(0),
}, table => [uniqueIndex('dividends_uid_day').on(table.uid, table.day)])

export const tables = [adverts, addRewards, dividends]

/** The total price of the member's packages in cents. */
export const spentOnAdverts = ({ db }: Data, uid: number) => Number(db.select({ cents: sum(adverts.cents) }).from(adverts).where(eq(adverts.uid, uid)).get()?.cents ?? 0)

export const isAdvertiser = (data: Data, uid: number) => data.count(adverts, { uid }) > 0
