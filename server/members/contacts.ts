import { and, count, eq, gte, max, type SQL, sql } from 'drizzle-orm'
import { alias } from 'drizzle-orm/sqlite-core'
import { pinyin } from 'pinyin-pro'
import type { CompactContactRow } from '../../src/shared/contactsCompact'
import { FLAG_BLOCKED_ME, FLAG_IS_BLOCKED, FLAG_IS_FANS, FLAG_PHONE_ALLOWED, FLAG_WECHAT_ALLOWED, LETTER_HASH, LETTER_TAIL_KEY, letterSortKey, normalizeLetter } from '../../src/shared/contactsCompact'
import { staticUrl } from '../base/addresses'
import type { Data } from '../base/database'
import { contactChanges, contactPermissions } from '../data/contacts'
import { members } from '../data/members'
import { blocks, friendships } from '../data/relations'
import { paged } from '../paging'
import type { Call } from '../routing'
import { text } from '../routing'

const letters = new Map<string, string>()

/**
 * The initial under which a name is listed, by pinyin; "#" for names that begin neither with a Chinese nor a Latin
 * character.
 */
export function letterOf(name: string): string {
  const [first = ''] = name.trim()
  let letter = letters.get(first)
  if (letter === undefined) {
    letter = normalizeLetter(pinyin(first, { pattern: 'first', toneType: 'none', mode: 'surname' }))
    letters.set(first, letter)
  }
  return letter
}

const nameOfFriend = sql<string>`coalesce(nullif(${friendships.remark}, ''), ${members.nickname})`
const letter = sql<string>`replace(${friendships.letter}, ${LETTER_TAIL_KEY}, ${LETTER_HASH})`

/** Assigns a letter to new and renamed friends, whose letter is empty. */
function assignMissingLetters({ db }: Data, uid: number) {
  const unassigned = db.select({ id: friendships.id, name: nameOfFriend }).from(friendships)
    .innerJoin(members, eq(members.uid, friendships.fuid))
    .where(and(eq(friendships.uid, uid), eq(friendships.letter, ''))).all()
  if (unassigned.length) {
    const letters = JSON.stringify(unassigned.map(({ id, name }) => [id, letterSortKey(letterOf(name))]))
    db.run(sql`update friendships set letter = filed.value ->> 1 from json_each(${letters}) filed where friendships.id = filed.value ->> 0`)
  }
}

/** The number of friends under each letter, in the order of the list. */
export function countsByLetter(data: Data, uid: number) {
  assignMissingLetters(data, uid)
  return data.db.select({ letter, count: count() }).from(friendships)
    .where(eq(friendships.uid, uid)).groupBy(friendships.letter).orderBy(friendships.letter).all()
}

/** The uids of friends under a letter, in ascending order. */
export function uidsOfLetter(data: Data, uid: number, letter: string): number[] {
  assignMissingLetters(data, uid)
  return data.db.select({ fuid: friendships.fuid }).from(friendships)
    .where(and(eq(friendships.uid, uid), eq(friendships.letter, letterSortKey(letter)))).orderBy(friendships.fuid).all().map(({ fuid }) => fuid)
}

/** A condition for `friendsOf`: friends whose row has changed since a version of the list. */
export const changedSince = (version: number) => gte(contactChanges.ver, version)

const blockedMe = alias(blocks, 'blocked_me')
const allows = (uid: number, kind: 'phone' | 'wechat') => sql<number>`exists (
  select 1 from ${contactPermissions}
  where ${contactPermissions.uid} = ${friendships.fuid} and ${contactPermissions.fuid} = ${uid} and ${contactPermissions.kind} = ${kind}
)`

/** Query of the member's friends, ordered by letter and uid. */
export function friendsOf(data: Data, uid: number, condition?: SQL) {
  assignMissingLetters(data, uid)
  return data.db
    .select({
      fuid: friendships.fuid,
      letter,
      nickname: members.nickname,
      remark: nameOfFriend,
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
    .where(and(eq(friendships.uid, uid), condition))
    .orderBy(friendships.letter, friendships.fuid)
}

export type Friend = ReturnType<ReturnType<typeof friendsOf>['all']>[number]

/** The avatar; empty for the default one, which the app knows, to keep lists of thousands short. */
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

/** A page of all friends with a signature, by which phones check whether their cached list is still valid. */
export function signedFriends<Row>(call: Call, uid: number, rowOf: (friend: Friend) => Row) {
  const { data, params } = call
  const { page, list } = paged(call, friendsOf(data, uid), 50)
  const total = data.count(friendships, { uid })
  const sig = `${contactsVersion(data, uid)}-${total}`
  return { page, total, list: list.map(rowOf), sig, sig_match: text(params.sig) === sig }
}

/** Records that a friend's row in the member's list has changed. Returns the list's new version. */
export function recordContactChange(data: Data, uid: number, fuid: number): number {
  const ver = contactsVersion(data, uid)
  data.db.insert(contactChanges).values({ uid, fuid, ver }).onConflictDoUpdate({ target: [contactChanges.uid, contactChanges.fuid], set: { ver } }).run()
  return ver + 1
}

/** Records that a member's nickname or avatar has changed, for the lists of all friends. */
export function recordProfileChange(data: Data, uid: number) {
  data.change(friendships, { fuid: uid, remark: '' }, { letter: '' })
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
