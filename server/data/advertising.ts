import type { Data } from '../base/database'
import { eq, sum } from 'drizzle-orm'
import { index, integer, sqliteTable, text, uniqueIndex } from 'drizzle-orm/sqlite-core'

/** Whom an advertiser would like to meet; 0 and empty texts for anybody. */
export interface FriendFilters {
  crowd: number
  /** the youngest and the oldest, in years */
  ages: [number, number] | null
  gender: number
  province: string
  city: string
  dist: string
  /** the advertiser's own label that the new friends get */
  label: number
}

/** What members have bought to have their card shown in the advert slots. */
export const adverts = sqliteTable('adverts', {
  id: integer().primaryKey(),
  uid: integer().notNull(),
  /** the package, as it was called then */
  name: text().notNull(),
  /** the node of the card pool that it was bought for, 0 for none */
  node: integer().notNull().default(0),
  cents: integer().notNull(),
  exposure: integer().notNull(),
  /** how often the card has been shown for it */
  shown: integer().notNull().default(0),
  /** new contacts that it brings, and how many it has brought */
  leads: integer().notNull().default(0),
  found: integer().notNull().default(0),
  /** there until the server has looked for friends */
  filters: text({ mode: 'json' }).$type<FriendFilters>(),
  /** seconds */
  addtime: integer().notNull(),
}, table => [index('adverts_uid').on(table.uid)])

export const rewardStates = { claimed: 0, submitted: 1, rewarded: 2, rejected: 3 } as const

/** Members who add an advertiser in WeChat, and are paid for it once that is proved. */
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
  /** Nobody looked at it in time. */
  automatic: integer({ mode: 'boolean' }).notNull().default(false),
  /** seconds, like all below; 0 for not yet */
  addtime: integer().notNull(),
  submitted: integer().notNull().default(0),
  audited: integer().notNull().default(0),
}, table => [uniqueIndex('add_rewards_advertiser_uid').on(table.advertiser, table.uid), index('add_rewards_uid').on(table.uid)])

/** What the site shares with its advertisers day by day, in lucky-bag points. */
export const dividends = sqliteTable('dividends', {
  id: integer().primaryKey(),
  uid: integer().notNull(),
  /** as "2030-01-31" */
  day: text().notNull(),
  /** "A" for who advertises most */
  group_key: text().notNull(),
  cents: integer().notNull(),
  /** seconds; 0 while it waits for the member */
  claimed: integer().notNull().default(0),
}, table => [uniqueIndex('dividends_uid_day').on(table.uid, table.day)])

export const tables = [adverts, addRewards, dividends]

/** What the member's packages have cost, in cents. */
export const spentOnAdverts = ({ db }: Data, uid: number) => Number(db.select({ cents: sum(adverts.cents) }).from(adverts).where(eq(adverts.uid, uid)).get()?.cents ?? 0)

export const isAdvertiser = (data: Data, uid: number) => data.count(adverts, { uid }) > 0
