import type { CompactContactRow } from '../../src/core/contactsCompact'
import type { Data } from '../base/database'
import { and, eq, gte, inArray, max, sql } from 'drizzle-orm'
import { alias } from 'drizzle-orm/sqlite-core'
import { pinyin } from 'pinyin-pro'
import { FLAG_BLOCKED_ME, FLAG_IS_BLOCKED, FLAG_IS_FANS, FLAG_PHONE_ALLOWED, FLAG_WECHAT_ALLOWED, letterSortKey, normalizeLetter } from '../../src/core/contactsCompact'
import { staticUrl } from '../base/addresses'
import { contactChanges, contactPermissions } from '../data/contacts'
import { members } from '../data/members'
import { blocks, friendships } from '../data/relations'

const letters = new Map<string, string>()

/** By sound; what is neither Chinese nor Latin stands together after "Z". */
export function letterOf(name: string): string {
  const [first = ''] = name.trim()
  let letter = letters.get(first)
  if (letter === undefined) {
    letter = normalizeLetter(pinyin(first, { pattern: 'first', toneType: 'none', mode: 'surname' }))
    letters.set(first, letter)
  }
  return letter
}

const blockedMe = alias(blocks, 'blocked_me')
const allows = (uid: number, kind: 'phone' | 'wechat') => sql<number>`exists (
  select 1 from ${contactPermissions}
  where ${contactPermissions.uid} = ${friendships.fuid} and ${contactPermissions.fuid} = ${uid} and ${contactPermissions.kind} = ${kind}
)`

const nameOf = sql<string>`coalesce(nullif(${friendships.remark}, ''), ${members.nickname})`

/** The uids of the member's friends, in the order of the list. */
export function friendsByLetter(data: Data, uid: number): Map<string, number[]> {
  const friends = data.db.select({ fuid: friendships.fuid, name: nameOf }).from(friendships)
    .innerJoin(members, eq(members.uid, friendships.fuid)).where(eq(friendships.uid, uid)).orderBy(friendships.fuid).all()
  const byLetter = new Map<string, number[]>()
  for (const { fuid, name } of friends) {
    const letter = letterOf(name)
    byLetter.set(letter, byLetter.get(letter) ?? []).get(letter)!.push(fuid)
  }
  return new Map([...byLetter].sort(([a], [b]) => letterSortKey(a) < letterSortKey(b) ? -1 : 1))
}

/** The member's friends in the order of their letters: all, those whose rows have changed since a version, or those with these uids. */
export function friendsOf(data: Data, uid: number, { since, fuids }: { since?: number, fuids?: number[] } = {}) {
  const query = data.db
    .select({
      fuid: friendships.fuid,
      nickname: members.nickname,
      remark: nameOf,
      avatar: members.avatar,
      wechat_qrcode: members.wechat_qrcode,
      is_fans: sql<number>`${members.inviter} = ${uid}`,
      is_blocked: sql<number>`${blocks.uid} is not null`,
      blocked_me: sql<number>`${blockedMe.uid} is not null`,
      phone_allowed: allows(uid, 'phone'),
      wechat_allowed: allows(uid, 'wechat'),
    })
    .from(friendships)
    .innerJoin(members, eq(members.uid, friendships.fuid))
    .leftJoin(blocks, and(eq(blocks.uid, uid), eq(blocks.fuid, friendships.fuid)))
    .leftJoin(blockedMe, and(eq(blockedMe.uid, friendships.fuid), eq(blockedMe.fuid, uid)))
    .leftJoin(contactChanges, and(eq(contactChanges.uid, uid), eq(contactChanges.fuid, friendships.fuid)))
    .where(and(eq(friendships.uid, uid), since === undefined ? undefined : gte(contactChanges.ver, since), fuids && inArray(friendships.fuid, fuids)))
  return query.all()
    .map(friend => ({ ...friend, letter: letterOf(friend.remark) }))
    .sort((a, b) => a.letter === b.letter ? a.fuid - b.fuid : letterSortKey(a.letter) < letterSortKey(b.letter) ? -1 : 1)
}

export type Friend = ReturnType<typeof friendsOf>[number]

/** A long list has thousands of them, so the usual picture is left to the app. */
export const pictureOf = ({ avatar }: Friend) => avatar === staticUrl('avatars/default.svg') ? '' : avatar

export function compactRow(friend: Friend): CompactContactRow {
  const f = friend.is_blocked * FLAG_IS_BLOCKED
    + friend.blocked_me * FLAG_BLOCKED_ME
    + friend.is_fans * FLAG_IS_FANS
    + friend.phone_allowed * FLAG_PHONE_ALLOWED
    + friend.wechat_allowed * FLAG_WECHAT_ALLOWED
  return { u: friend.fuid, l: friend.letter, r: friend.remark, a: pictureOf(friend), ...f && { f } }
}

export const friendUids = (data: Data, uid: number) =>
  data.db.select({ fuid: friendships.fuid }).from(friendships).where(eq(friendships.uid, uid)).all().map(({ fuid }) => fuid)

export function contactsVersion(data: Data, uid: number): number {
  return (data.db.select({ ver: max(contactChanges.ver) }).from(contactChanges).where(eq(contactChanges.uid, uid)).get()?.ver ?? 0) + 1
}

/** Somebody's row in the member's list isn't what it was. Gives the list's new version. */
export function noteContactChange(data: Data, uid: number, fuid: number): number {
  const ver = contactsVersion(data, uid)
  data.db.insert(contactChanges).values({ uid, fuid, ver }).onConflictDoUpdate({ target: [contactChanges.uid, contactChanges.fuid], set: { ver } }).run()
  return ver + 1
}

/** The member is called or looks otherwise now, and so do the rows in all friends' lists. */
export function noteProfileChange(data: Data, uid: number) {
  data.db.run(sql`
    insert into contact_changes (uid, fuid, ver)
    select friendships.uid, friendships.fuid, coalesce((select max(known.ver) from contact_changes known where known.uid = friendships.uid), 0) + 1
    from friendships where friendships.fuid = ${uid}
    on conflict (uid, fuid) do update set ver = excluded.ver`)
  for (const friend of friendUids(data, uid)) {
    if (data.isOnline(friend))
      data.signal(friend, { type: 'friend.contacts.changed', reason: 'friend-profile', revision: contactsVersion(data, friend), peer: uid })
  }
}
