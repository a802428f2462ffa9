import { index, integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import { declare } from '../base/declared'

/** The links that members keep to show or to send. */
export const linkPages = sqliteTable('link_pages', {
  id: integer().primaryKey(),
  uid: integer().notNull(),
  name: text().notNull(),
  url: text().notNull(),
  /** an upload, empty for none */
  pic: text().notNull().default(''),
  icon: text().notNull().default(''),
  displayorder: integer().notNull().default(0),
  ismenu: integer().notNull().default(0),
  /** 0 under review, 1 approved */
  status: integer().notNull().default(1),
}, table => [index('link_pages_uid').on(table.uid)])

export const tables = [declare(linkPages, () => [
  { uid: 3, name: '转角咖啡', url: 'member/index?mid=1', icon: 'cuIcon-shop', displayorder: 10, ismenu: 1 },
  { uid: 3, name: '新店预告', url: 'https://corner.example/new', status: 0 },
  { uid: 3, name: '订位电话', url: '13800000003', icon: 'cuIcon-phone' },
])]
