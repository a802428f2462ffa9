import type { Data } from '../base/database'
import { index, integer, primaryKey, sqliteTable, text } from 'drizzle-orm/sqlite-core'

export const redpackets = sqliteTable('redpackets', {
  id: integer().primaryKey(),
  /** the order that paid for it */
  tid: text().notNull(),
  /** the sender */
  uid: integer().notNull(),
  /** 0 in a private chat */
  gid: integer().notNull().default(0),
  /** the only one who may open it, 0 for everybody in the group */
  touid: integer().notNull().default(0),
  account: text({ enum: ['credit2', 'network_points'] }).notNull(),
  /** hundredths, like the shares */
  cents: integer().notNull(),
  counts: integer().notNull(),
  /** what nobody has taken yet: split beforehand, so that the sum always holds */
  shares: text({ mode: 'json' }).$type<number[]>().notNull(),
  /** The shares that were left are the sender's again. */
  returned: integer({ mode: 'boolean' }).notNull().default(false),
  remark: text().notNull(),
  /** the message that carries it */
  mid: integer().notNull().default(0),
  /** seconds, like the one below */
  addtime: integer().notNull(),
  expires: integer().notNull(),
}, table => [index('redpackets_gid').on(table.gid), index('redpackets_expires').on(table.returned, table.expires)])

export const redpacketClaims = sqliteTable('redpacket_claims', {
  rid: integer().notNull(),
  uid: integer().notNull(),
  cents: integer().notNull(),
  /** what of it the site has kept */
  fee: integer().notNull().default(0),
  /** seconds */
  addtime: integer().notNull(),
}, table => [primaryKey({ columns: [table.rid, table.uid] })])

/** Of which packets a member was reminded on a day. */
export const packetReminders = sqliteTable('packet_reminders', {
  uid: integer().notNull(),
  /** as "2030-01-31" */
  day: text().notNull(),
  rid: integer().notNull(),
}, table => [primaryKey({ columns: [table.uid, table.day, table.rid] })])

/** Who may draw lucky bags, and how often yet. */
export const drawChances = sqliteTable('draw_chances', {
  uid: integer().primaryKey(),
  chances: integer().notNull(),
})

export type Packet = typeof redpackets.$inferSelect

export const tables = [redpackets, redpacketClaims, packetReminders, drawChances]

/** 1: somebody may open it, 2: nothing is left, 3: the rest goes back to the sender. */
export function statusOf({ shares, returned, expires }: Packet): 1 | 2 | 3 {
  if (!shares.length)
    return 2
  return returned || expires <= Date.now() / 1000 ? 3 : 1
}

export const findClaim = (data: Data, { id }: Packet, uid: number) => data.find(redpacketClaims, { rid: id, uid })
