import type { Data } from '../base/database'
import { index, integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'

/** Members who trade the site's credit. Prices are cents for a lot of 100 credits, so that every trade is exact. */
export const providers = sqliteTable('providers', {
  uid: integer().primaryKey(),
  /** seconds */
  approved: integer().notNull().default(0),
  /** what members pay; 0 as long as nothing is for sale */
  price: integer().notNull().default(0),
  /** Only the own team may trade. */
  team_only: integer({ mode: 'boolean' }).notNull().default(false),
  /** Members may earn credit by videos where they trade. */
  ad_entry: integer({ mode: 'boolean' }).notNull().default(false),
  /** how many times of what members spend at advertisers they may sell; 0 for the site's own rule */
  multiple: integer().notNull().default(0),
  /** credit that members may sell who have spent nothing there */
  opened: integer().notNull().default(0),
})

/** Credit that a provider wants to buy. Each has one of them open at most. */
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
  /** what the member did */
  kind: text({ enum: ['buy', 'sell'] }).notNull(),
  amount: integer().notNull(),
  price: integer().notNull(),
  cents: integer().notNull(),
  /** which demand it served, 0 for none */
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
  /** cents of credit that stay put as long as it stands */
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
