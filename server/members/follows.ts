import type { SQL } from 'drizzle-orm'
import { and, desc, eq, inArray, or, sql } from 'drizzle-orm'
import { alias } from 'drizzle-orm/sqlite-core'
import type { FollowRow } from '../../src/page-member/follow/follow.dto'
import { containsKeyword } from '../base/containsKeyword'
import type { Data } from '../base/database'
import { followLabels } from '../data/followLabels'
import type { Member } from '../data/members'
import { whereFindable, members, memberSettings } from '../data/members'
import { findFriendship, follows, friendships } from '../data/relations'
import { Refusal } from '../routing'
import { renameFriend } from './relations'

const MAX_REMARK_LENGTH = 30

const mine = alias(follows, 'mine')
const theirs = alias(follows, 'theirs')

/** The viewer's remark for a member. For friends it comes from the friendship, so that there is only one. */
const ownName = (name: SQL) => sql<string>`coalesce(${friendships.remark}, ${name}, '')`

/** Rows for lists of fans and followed members, in the order of `uids`. */
export function followRows({ db }: Data, viewer: Member, uids: number[]): FollowRow[] {
  const found = db.select({
    uid: members.uid,
    userid: members.userid,
    nickname: members.nickname,
    avatar: members.avatar,
    fans_count: sql<number>`(SELECT count(*) FROM follows fans WHERE fans.fuid = ${members.uid})`,
    friend: friendships.id,
    following: mine.id,
    fan: theirs.id,
    remark: ownName(sql`${mine.remark}`),
    label_id: followLabels.id,
    label_name: followLabels.name,
  }).from(members)
    .leftJoin(mine, and(eq(mine.uid, viewer.uid), eq(mine.fuid, members.uid)))
    .leftJoin(theirs, and(eq(theirs.uid, members.uid), eq(theirs.fuid, viewer.uid)))
    .leftJoin(friendships, and(eq(friendships.uid, viewer.uid), eq(friendships.fuid, members.uid)))
    .leftJoin(followLabels, eq(followLabels.id, mine.label))
    .where(inArray(members.uid, uids)).all()

  const rows = new Map(found.map(({ friend, following, fan, label_id, label_name, nickname, ...row }) => [row.uid, {
    ...row,
    nickname: nickname || `用户${row.uid}`,
    is_friend: friend !== null,
    is_following: following !== null,
    is_mutual: following !== null && fan !== null,
    label_id: label_id ?? 0,
    label_name: label_name ?? '',
    last_online_at: 0,
  }]))
  return uids.flatMap(uid => rows.get(uid) ?? [])
}

/** A search by name or account. A mobile number must match in full, and its owner must allow to be found. */
const matches = (keyword: string, remark: SQL) => keyword
  ? or(containsKeyword(members.nickname, keyword), containsKeyword(members.userid, keyword), containsKeyword(remark, keyword), and(whereFindable, eq(members.mobile, keyword)))
  : undefined

/** Members whom a member follows, the latest first. `label` filters by label, 0 standing for members without one. */
export function followeesOf({ db }: Data, { uid }: Member, keyword: string, label?: number) {
  return db.select({ uid: follows.fuid }).from(follows)
    .innerJoin(members, eq(members.uid, follows.fuid))
    .leftJoin(memberSettings, eq(memberSettings.uid, members.uid))
    .leftJoin(friendships, and(eq(friendships.uid, uid), eq(friendships.fuid, follows.fuid)))
    .where(and(eq(follows.uid, uid), label === undefined ? undefined : eq(follows.label, label), matches(keyword, ownName(sql`${follows.remark}`))))
    .orderBy(desc(follows.id))
}

/** The followers of a member, the latest first. */
export function fansOf({ db }: Data, { uid }: Member, keyword: string) {
  return db.select({ uid: follows.uid }).from(follows)
    .innerJoin(members, eq(members.uid, follows.uid))
    .leftJoin(memberSettings, eq(memberSettings.uid, members.uid))
    .leftJoin(mine, and(eq(mine.uid, uid), eq(mine.fuid, follows.uid)))
    .leftJoin(friendships, and(eq(friendships.uid, uid), eq(friendships.fuid, follows.uid)))
    .where(and(eq(follows.fuid, uid), matches(keyword, ownName(sql`${mine.remark}`))))
    .orderBy(desc(follows.id))
}

/** Sets the member's remark for somebody whom they follow; an empty one removes it. */
export function renameFollowee(data: Data, me: Member, peer: Member, remark: string) {
  if (remark.length > MAX_REMARK_LENGTH)
    throw new Refusal(`备注名最多${MAX_REMARK_LENGTH}个字`)
  if (!data.change(follows, { uid: me.uid, fuid: peer.uid }, { remark }))
    throw new Refusal('关注后才能修改备注和标签')
  if (findFriendship(data, me.uid, peer.uid))
    renameFriend(data, me, peer, remark)
}
