import { sql } from 'drizzle-orm'
import { index, integer, primaryKey, sqliteTable, text, uniqueIndex } from 'drizzle-orm/sqlite-core'
import type { Data } from '../base/database'

/** A friendship has two rows, one for each side. */
export const friendships = sqliteTable('friendships', {
  id: integer().primaryKey(),
  uid: integer().notNull(),
  fuid: integer().notNull(),
  /** the member's own name for the friend */
  remark: text().notNull().default(''),
  /** the index letter of the friend's name, "{" for "#", so that it sorts last; empty until the list needs it */
  letter: text().notNull().default(''),
}, table => [
  uniqueIndex('friendships_uid_fuid').on(table.uid, table.fuid),
  index('friendships_uid_letter').on(table.uid, table.letter, table.fuid),
  index('friendships_fuid').on(table.fuid),
])

/** Blocked members. Friends stay friends while they are blocked. */
export const blocks = sqliteTable('blocks', {
  uid: integer().notNull(),
  fuid: integer().notNull(),
}, table => [primaryKey({ columns: [table.uid, table.fuid] })])

/** The latest friend request of one member to another. */
export const friendRequests = sqliteTable('friend_requests', {
  id: integer().primaryKey(),
  /** the sender */
  uid: integer().notNull(),
  /** the receiver */
  fuid: integer().notNull(),
  note: text().notNull().default(''),
  /** the sender's own name for the new friend */
  remark: text().notNull().default(''),
  state: text({ enum: ['waiting', 'accepted', 'refused'] }).notNull().default('waiting'),
  /** whether the receiver has seen it */
  seen: integer({ mode: 'boolean' }).notNull().default(false),
  /** seconds */
  addtime: integer().notNull(),
}, table => [
  uniqueIndex('friend_requests_uid_fuid').on(table.uid, table.fuid),
  index('friend_requests_fuid').on(table.fuid),
])

export const follows = sqliteTable('follows', {
  id: integer().primaryKey(),
  /** the follower */
  uid: integer().notNull(),
  fuid: integer().notNull(),
  /** whether the followed member has seen it */
  seen: integer({ mode: 'boolean' }).notNull().default(false),
  /** the follower's own name for the member; that of a friend is in `friendships` */
  remark: text().notNull().default(''),
  /** one of `followLabels`, 0 for none */
  label: integer().notNull().default(0),
}, table => [
  uniqueIndex('follows_uid_fuid').on(table.uid, table.fuid),
  index('follows_fuid').on(table.fuid),
])

export const tables = [friendships, blocks, friendRequests, follows]

export const findFriendship = (data: Data, uid: number, fuid: number) => data.find(friendships, { uid, fuid })

export const hasBlocked = (data: Data, uid: number, other: number) => data.find(blocks, { uid, fuid: other }) !== undefined

/** A subquery of all uids that the member has blocked or that have blocked the member. */
export const blockedOrBlocking = ({ db }: Data, uid: number) => db
  .select({ uid: sql<number>`iif(${blocks.uid} = ${uid}, ${blocks.fuid}, ${blocks.uid})` })
  .from(blocks)
  .where(sql`${uid} IN (${blocks.uid}, ${blocks.fuid})`)

/** Whether one of the two has blocked the other. */
export const isBlockedEitherWay = (data: Data, one: number, other: number) => hasBlocked(data, one, other) || hasBlocked(data, other, one)

export const findRequest = (data: Data, uid: number, fuid: number) => data.find(friendRequests, { uid, fuid })

/** The request of one member to the other that isn't answered yet. */
export function waitingRequest(data: Data, uid: number, fuid: number) {
  return data.find(friendRequests, { uid, fuid, state: 'waiting' })
}

/** The number of friend requests that the member hasn't seen. */
export const countNewFriends = (data: Data, uid: number) => data.count(friendRequests, { fuid: uid, state: 'waiting', seen: false })

/** 0 none, 1 the member follows the other, 2 the other follows the member, 3 both */
export function followStatus(data: Data, uid: number, other: number): number {
  return Number(data.find(follows, { uid, fuid: other }) !== undefined) + 2 * Number(data.find(follows, { uid: other, fuid: uid }) !== undefined)
}
