import { index, integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import type { Data } from '../base/database'

/** Members who trade the site's credit. Prices are in cents per 100 credits, so that no trade needs rounding. */
export const providers = sqliteTable('providers', {
  uid: integer().primaryKey(),
  /** seconds */
  approved: integer().notNull().default(0),
  /** the price that members pay; 0 when the provider sells nothing */
  price: integer().notNull().default(0),
  /** only the provider's own team can trade */
  team_only: integer({ mode: 'boolean' }).notNull().default(false),
  /** the provider's page offers credit for watching videos */
  ad_entry: integer({ mode: 'boolean' }).notNull().default(false),
  /** members can sell this multiple of what they have spent on adverts; 0 for the site's default */
  multiple: integer().notNull().default(0),
  /** credit that members can sell who have never bought an advert */
  opened: integer().notNull().default(0),
})

/** Credit that providers want to buy. A provider has at most one open demand. */
export const purchaseDemands = sqliteTable('purchase_demands', {
  id: integer().primaryKey(),
  uid: integer().notNull(),
  amount: integer().notNull(),
  bought: integer().notNull().default(0),
  price: integer().notNull(),
  /** what one member may sell in a day, 0 for no limit */
  daily: integer().notNull().default(0),
  open: integer({ mode: 'boolean' }).notNull().default(true),
  /** seconds */
  addtime: integer().notNull(),
}, table => [index('purchase_demands_uid').on(table.uid)])

export const providerTrades = sqliteTable('provider_trades', {
  id: integer().primaryKey(),
  provider: integer().notNull(),
  uid: integer().notNull(),
  /** from the member's side */
  kind: text({ enum: ['buy', 'sell'] }).notNull(),
  amount: integer().notNull(),
  price: integer().notNull(),
  cents: integer().notNull(),
  /** the demand that the member sold to, 0 when the member bought */
  demand: integer().notNull().default(0),
  /** as "2030-01-31" */
  day: text().notNull(),
  /** seconds */
  addtime: integer().notNull(),
}, table => [index('provider_trades_provider').on(table.provider), index('provider_trades_uid').on(table.uid)])

export const providerApplications = sqliteTable('provider_applications', {
  uid: integer().primaryKey(),
  status: text({ enum: ['pending', 'approved', 'rejected'] }).notNull().default('pending'),
  /** 1 a person, 2 a company */
  type: integer().notNull(),
  realname: text().notNull(),
  company: text().notNull().default(''),
  /** paths of uploads */
  id_card_front: text().notNull().default(''),
  id_card_back: text().notNull().default(''),
  business_license: text().notNull().default(''),
  reason: text().notNull().default(''),
  /** hundredths of credit that are frozen unless the application is rejected */
  frozen: integer().notNull(),
  /** seconds */
  addtime: integer().notNull(),
})

export type Provider = typeof providers.$inferSelect

export type Demand = typeof purchaseDemands.$inferSelect

export const tables = [providers, purchaseDemands, providerTrades, providerApplications]

export const findProvider = (data: Data, uid: number) => data.find(providers, { uid })

export const isProvider = (data: Data, uid: number) => findProvider(data, uid) !== undefined

export const openDemand = (data: Data, uid: number) => data.find(purchaseDemands, { uid, open: true })
