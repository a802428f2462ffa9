import { index, integer, primaryKey, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import type { Data } from '../base/database'

export const redpackets = sqliteTable('redpackets', {
  id: integer().primaryKey(),
  /** the order that paid for it */
  tid: text().notNull(),
  /** the sender */
  uid: integer().notNull(),
  /** 0 in a private chat */
  gid: integer().notNull().default(0),
  /** the only member who can open it, 0 for everybody in the group */
  touid: integer().notNull().default(0),
  account: text({ enum: ['credit2', 'network_points'] }).notNull(),
  /** hundredths, like the shares */
  cents: integer().notNull(),
  counts: integer().notNull(),
  /** the shares that are left; the amount is split in advance, so that the sum is always exact */
  shares: text({ mode: 'json' }).$type<number[]>().notNull(),
  /** whether the remaining shares were refunded to the sender */
  returned: integer({ mode: 'boolean' }).notNull().default(false),
  remark: text().notNull(),
  /** the message that shows it */
  mid: integer().notNull().default(0),
  /** seconds, like the one below */
  addtime: integer().notNull(),
  expires: integer().notNull(),
}, table => [index('redpackets_gid').on(table.gid), index('redpackets_expires').on(table.returned, table.expires)])

export const redpacketClaims = sqliteTable('redpacket_claims', {
  rid: integer().notNull(),
  uid: integer().notNull(),
  cents: integer().notNull(),
  /** the site's fee, included in `cents` */
  fee: integer().notNull().default(0),
  /** seconds */
  addtime: integer().notNull(),
}, table => [primaryKey({ columns: [table.rid, table.uid] })])

/** Red packets that members were reminded of, by day. */
export const packetReminders = sqliteTable('packet_reminders', {
  uid: integer().notNull(),
  /** as "2030-01-31" */
  day: text().notNull(),
  rid: integer().notNull(),
}, table => [primaryKey({ columns: [table.uid, table.day, table.rid] })])

/** How often members can still draw a lucky bag. */
export const drawChances = sqliteTable('draw_chances', {
  uid: integer().primaryKey(),
  chances: integer().notNull(),
})

export type Packet = typeof redpackets.$inferSelect

export const tables = [redpackets, redpacketClaims, packetReminders, drawChances]

/** 1: can be opened, 2: all shares are taken, 3: expired. */
export function redpacketStatus({ shares, returned, expires }: Packet): 1 | 2 | 3 {
  if (!shares.length)
    return 2
  return returned || expires <= Date.now() / 1000 ? 3 : 1
}

export const findClaim = (data: Data, { id }: Packet, uid: number) => data.find(redpacketClaims, { rid: id, uid })
