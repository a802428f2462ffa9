import { index, integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import { now } from '../base/dates'
import { declare } from '../base/declared'

/** Places of a member's card in the card pool: that of the main account, and those of further ones. Each can advertise. */
export const cardNodes = sqliteTable('card_nodes', {
  id: integer().primaryKey(),
  uid: integer().notNull(),
  /** the main account's has none */
  name: text().notNull().default(''),
  main: integer({ mode: 'boolean' }).notNull().default(false),
  /** 0 to 20; of the main account they stand with the exposure of the card */
  stars: integer().notNull().default(0),
  /** why it is frozen, until exposure of a higher level is bought for it; empty for one in use */
  frozen: text().notNull().default(''),
  /** what is left to do for an upgrade */
  upgrade: text().notNull().default(''),
  /** seconds */
  addtime: integer().notNull(),
}, table => [index('card_nodes_uid').on(table.uid)])

const DAY = 86_400

const sampleNodes = () => [
  ...[2, 5, 6, 7].map(uid => ({ uid, main: true, addtime: now() - (40 - uid) * DAY })),
  { uid: 2, name: '杭州工作室', stars: 3, upgrade: '再购买一次四星套餐，即可升级为四星节点', addtime: now() - 20 * DAY },
  { uid: 2, name: '周末摄影', stars: 1, frozen: '节点星级不足，升级后自动解冻', addtime: now() - 12 * DAY },
]

export const tables = [declare(cardNodes, sampleNodes)]
