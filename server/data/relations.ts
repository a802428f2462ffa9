import type { Data } from '../base/database'
import { sql } from 'drizzle-orm'
import { index, integer, primaryKey, sqliteTable, text, uniqueIndex } from 'drizzle-orm/sqlite-core'

/** One member's side of a friendship: the other side has a record of its own. */
export const friendships = sqliteTable('friendships', {
  id: integer().primaryKey(),
  uid: integer().notNull(),
  fuid: integer().notNull(),
  /** the member's own name for the friend */
  remark: text().notNull().default(''),
  /** the index letter of the friend's name, with "{" for "#", which comes last; empty until it is looked up */
  letter: text().notNull().default(''),
}, table => [
  uniqueIndex('friendships_uid_fuid').on(table.uid, table.fuid),
  index('friendships_uid_letter').on(table.uid, table.letter, table.fuid),
  index('friendships_fuid').on(table.fuid),
])

/** Whom a member doesn't want to hear from: friends, who stay friends meanwhile, and strangers. */
export const blocks = sqliteTable('blocks', {
  uid: integer().notNull(),
  fuid: integer().notNull(),
}, table => [primaryKey({ columns: [table.uid, table.fuid] })])

/** The last request that one member sent another. */
export const friendRequests = sqliteTable('friend_requests', {
  id: integer().primaryKey(),
  /** who asks */
  uid: integer().notNull(),
  /** who is asked */
  fuid: integer().notNull(),
  note: text().notNull().default(''),
  /** what the friend is to be called by who asks */
  remark: text().notNull().default(''),
  state: text({ enum: ['waiting', 'accepted', 'refused'] }).notNull().default('waiting'),
  /** by who is asked */
  seen: integer({ mode: 'boolean' }).notNull().default(false),
  /** seconds */
  addtime: integer().notNull(),
}, table => [
  uniqueIndex('friend_requests_uid_fuid').on(table.uid, table.fuid),
  index('friend_requests_fuid').on(table.fuid),
])

export const follows = sqliteTable('follows', {
  id: integer().primaryKey(),
  /** who follows */
  uid: integer().notNull(),
  fuid: integer().notNull(),
  /** by who is followed */
  seen: integer({ mode: 'boolean' }).notNull().default(false),
  /** the follower's own name for them; friends have theirs with the friendship */
  remark: text().notNull().default(''),
  /** the one label that the follower has put on them, 0 for none */
  label: integer().notNull().default(0),
}, table => [
  uniqueIndex('follows_uid_fuid').on(table.uid, table.fuid),
  index('follows_fuid').on(table.fuid),
])

export const tables = [friendships, blocks, friendRequests, follows]

export const findFriendship = (data: Data, uid: number, fuid: number) => data.find(friendships, { uid, fuid })

export const hasBlocked = (data: Data, uid: number, other: number) => data.find(blocks, { uid, fuid: other }) !== undefined

/** Everybody who doesn't want to hear from a member, or the other way round: a part of a query. */
export const blockedOrBlocking = ({ db }: Data, uid: number) => db
  .select({ uid: sql<number>`iif(${blocks.uid} = ${uid}, ${blocks.fuid}, ${blocks.uid})` })
  .from(blocks)
  .where(sql`${uid} IN (${blocks.uid}, ${blocks.fuid})`)

/** Whether one of the two doesn't want to hear from the other. */
export const isBlockedEitherWay = (data: Data, one: number, other: number) => hasBlocked(data, one, other) || hasBlocked(data, other, one)

export const findRequest = (data: Data, uid: number, fuid: number) => data.find(friendRequests, { uid, fuid })

/** The request of one member that the other has yet to answer. */
export function waitingRequest(data: Data, uid: number, fuid: number) {
  return data.find(friendRequests, { uid, fuid, state: 'waiting' })
}

/** Requests that the member hasn't looked at. */
export const countNewFriends = (data: Data, uid: number) => data.count(friendRequests, { fuid: uid, state: 'waiting', seen: false })

/** 0 none, 1 the member follows the other, 2 the other follows the member, 3 both */
export function followStatus(data: Data, uid: number, other: number): number {
  return Number(data.find(follows, { uid, fuid: other }) !== undefined) + 2 * Number(data.find(follows, { uid: other, fuid: uid }) !== undefined)
}
