import type { Data } from '../base/database'
import type { MerchantCard } from '../../src/page-member/index/merchant/merchant.dto'
import { index, integer, real, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import { staticUrl } from '../base/addresses'
import { declare } from '../base/declared'
import { goods } from './mallGoods'
import { activeMember } from './members'
import { sampleShops } from './merchants/shops'

const noMenus: MerchantCard['menus'] = { style: 0, title: '', list: [] }
const noGoods: MerchantCard['goods'] = { title: '商品推荐', shopUrl: '', list: [] }

export const merchants = sqliteTable('merchants', {
  id: integer().primaryKey(),
  /** the member behind the shop */
  uid: integer().notNull(),
  /** the shop's chat group, 0 for none */
  gid: integer().notNull().default(0),
  /** 0 as long as the application is looked at, 1 once the shop may be seen */
  status: integer().notNull().default(0),
  name: text().notNull(),
  summary: text().notNull().default(''),
  logo: text().notNull().default(''),
  cover: text().notNull().default(''),
  tel: text().notNull().default(''),
  address: text().notNull().default(''),
  /** both 0 for a shop that has told no place */
  latitude: real().notNull().default(0),
  longitude: real().notNull().default(0),
  /** such as "08:00-21:30", also beyond midnight */
  hours: text().notNull().default(''),
  /** a category or one below it */
  cate: integer().notNull().default(0),
  tags: text({ mode: 'json' }).$type<string[]>().notNull().default([]),
  /** tenths of a star, 0 before anybody has rated it */
  stars: integer().notNull().default(0),
  /** how often others have opened the shop's card */
  views: integer().notNull().default(0),
  /** what was ordered in the web mall */
  orders: integer().notNull().default(0),
  menus: text({ mode: 'json' }).$type<MerchantCard['menus']>().notNull().default(noMenus),
  goods: text({ mode: 'json' }).$type<MerchantCard['goods']>().notNull().default(noGoods),
}, table => [index('merchants_uid').on(table.uid)])

export type Merchant = typeof merchants.$inferSelect

const sample = (path: string) => staticUrl(`samples/${path}`)

const samples = (): (typeof merchants.$inferInsert)[] => [
  {
    uid: 3,
    gid: 104,
    status: 1,
    name: '转角咖啡',
    summary: '手冲、拿铁和刚出炉的可颂',
    logo: sample('shops/coffee.svg'),
    cover: sample('pictures/golden-peaks.webp'),
    tel: '13800000003',
    address: '杭州市西湖区春风里12号',
    latitude: 30.2592,
    longitude: 120.1302,
    hours: '08:00-21:30',
    cate: 11,
    tags: ['支持外卖', '可带宠物'],
    stars: 49,
    views: 1286,
    orders: 342,
    menus: {
      style: 1,
      title: '菜单',
      list: [
        { icon: 'i-ri-store-2-line', name: '周边商家', pageUrl: 'mall/stores' },
        { icon: 'i-ri-compass-3-line', name: '店主动态', pageUrl: 'album/index?uid=3' },
      ],
    },
    goods: {
      title: '店长推荐',
      shopUrl: 'mall/index',
      list: goods.slice(0, 2).map(({ jumpUrl, ...item }) => ({ ...item, toUrl: jumpUrl })),
    },
  },
  {
    uid: 6,
    status: 1,
    name: '果然新鲜',
    summary: '每天早上到货的本地水果',
    logo: sample('shops/fruit.svg'),
    cover: sample('pictures/lake-dawn.webp'),
    address: '杭州市拱墅区文晖路',
    hours: '07:00-20:00',
    cate: 21,
    tags: ['支持外卖'],
    stars: 46,
    views: 418,
    orders: 97,
  },
  {
    uid: 5,
    name: '小满烘焙',
    summary: '低糖面包，每天只做两炉',
    logo: sample('pictures/macarons.webp'),
    cover: sample('pictures/macarons.webp'),
    tel: '13800000005',
    address: '杭州市上城区小营巷8号',
    latitude: 30.2511,
    longitude: 120.1764,
    hours: '09:00-19:00',
    cate: 13,
  },
  ...sampleShops(),
]

export const tables = [declare(merchants, samples)]

/** The shops that may be seen, of everybody or one member, or the one with a number. */
export const openMerchants = (data: Data, which: Partial<Pick<Merchant, 'id' | 'uid'>> = {}) =>
  data.rows(merchants, { ...which, status: 1 }).filter(({ uid }) => activeMember(data, uid))

export const findMerchant = (data: Data, id: number) => openMerchants(data, { id })[0]

export const merchantsOf = (data: Data, uid: number) => openMerchants(data, { uid })
