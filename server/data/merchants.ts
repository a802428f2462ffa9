import { index, integer, real, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import type { MerchantCard } from '../../src/page-member/index/merchant/merchant.dto'
import type { Data } from '../base/database'
import { activeMember } from './members'

const noMenus: MerchantCard['menus'] = { style: 0, title: '', list: [] }

const noGoods: MerchantCard['goods'] = { title: '商品推荐', shopUrl: '', list: [] }

export const merchants = sqliteTable('merchants', {
  id: integer().primaryKey(),
  /** the owner */
  uid: integer().notNull(),
  /** the shop's chat group, 0 for none */
  gid: integer().notNull().default(0),
  /** 0 in review, 1 open */
  status: integer().notNull().default(0),
  name: text().notNull(),
  summary: text().notNull().default(''),
  logo: text().notNull().default(''),
  cover: text().notNull().default(''),
  tel: text().notNull().default(''),
  address: text().notNull().default(''),
  /** both 0 for a shop without a place */
  latitude: real().notNull().default(0),
  longitude: real().notNull().default(0),
  /** such as "08:00-21:30"; may end after midnight */
  hours: text().notNull().default(''),
  /** a category or subcategory */
  cate: integer().notNull().default(0),
  tags: text({ mode: 'json' }).$type<string[]>().notNull().default([]),
  /** tenths of a star, 0 without ratings */
  stars: integer().notNull().default(0),
  /** how often other members have opened the shop's card */
  views: integer().notNull().default(0),
  /** the number of orders in the web mall */
  orders: integer().notNull().default(0),
  menus: text({ mode: 'json' }).$type<MerchantCard['menus']>().notNull().default(noMenus),
  goods: text({ mode: 'json' }).$type<MerchantCard['goods']>().notNull().default(noGoods),
}, table => [index('merchants_uid').on(table.uid)])

export type Merchant = typeof merchants.$inferSelect

export const tables = [merchants]

/** Open shops of active members; all of them, or those with the given id or owner. */
export const openMerchants = (data: Data, which: Partial<Pick<Merchant, 'id' | 'uid'>> = {}) =>
  data.rows(merchants, { ...which, status: 1 }).filter(({ uid }) => activeMember(data, uid))

export const findMerchant = (data: Data, id: number) => openMerchants(data, { id })[0]

export const merchantsOf = (data: Data, uid: number) => openMerchants(data, { uid })
