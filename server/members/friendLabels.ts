/*
 * Stores a member's friend labels and the pairs that tie friends to them, and reads both for lists
 * and summaries. A pair holds just a label id and a friend's uid, so ownership has to be settled
 * through the label's own row before pairs are written. Saving and deleting do this with
 * findFriendLabel, and setLabelsOfFriend starts from the member's own ids. labelsOf writes before
 * it reads: it first brings the system label up to date.
 */
import { and, eq, inArray, max } from 'drizzle-orm'
import type { FriendLabel } from '../../src/page-member/friend-labels/friendLabels.dto'
import type { Data } from '../base/database'
import { friendLabels, labelledFriends } from '../data/labels'
import type { Member } from '../data/members'
import { members } from '../data/members'
import { friendships } from '../data/relations'
import { Refusal } from '../routing'

const MAX_PREVIEW_NAMES = 5
/**
 * Finds the system label again on later calls. Renaming changes the name alone, so a renamed label
 * is still recognised and no second one is added.
 */
const FANS_KEY = 'direct_fans'

/**
 * Searches by id and uid together, so another member's label gets the same refusal as one that
 * doesn't exist.
 */
export function findFriendLabel(data: Data, { uid }: Member, id: number) {
  const label = data.find(friendLabels, { id, uid })
  if (!label)
    throw new Refusal('标签不存在')
  return label
}

/** Adds all friends whom the member has invited to the system label "我的粉丝", including those removed from it before. */
function updateFansLabel(data: Data, uid: number) {
  const fans = data.db.select({ fuid: friendships.fuid }).from(friendships)
    .innerJoin(members, eq(members.uid, friendships.fuid))
    .where(and(eq(friendships.uid, uid), eq(members.inviter, uid))).all()
  // Without invited friends no label is created, and the insert below isn't called with an empty
  // list, which drizzle rejects.
  if (!fans.length)
    return
  const { id: label } = data.find(friendLabels, { uid, system_key: FANS_KEY }) ?? data.add(friendLabels, { uid, name: '我的粉丝', system_key: FANS_KEY })
  // Runs on each call of labelsOf, so most pairs may exist already; the conflict clause lets the
  // insert pass over them.
  data.db.insert(labelledFriends).values(fans.map(({ fuid }) => ({ label, fuid }))).onConflictDoNothing().run()
}

/** All pairs of label and friend; former friends are left out. */
export function labelledFriendsOf(data: Data, uid: number) {
  // The join with friendships hides pairs of former friends without deleting them, and supplies
  // the remark that this member gave the friend.
  return data.db.select({ label: labelledFriends.label, fuid: labelledFriends.fuid, name: friendships.remark, nickname: members.nickname })
    .from(friendLabels)
    .innerJoin(labelledFriends, eq(labelledFriends.label, friendLabels.id))
    .innerJoin(friendships, and(eq(friendships.uid, uid), eq(friendships.fuid, labelledFriends.fuid)))
    .innerJoin(members, eq(members.uid, labelledFriends.fuid))
    .where(eq(friendLabels.uid, uid))
    .orderBy(labelledFriends.fuid)
    .all()
}

/** Label ids by the friend's uid. */
export function labelsByFriend(data: Data, uid: number): Record<number, number[]> {
  // Friends without labels get no key, so callers must expect undefined. A friend 7 with labels 2
  // and 5 gives { 7: [2, 5] }, though the order of the ids isn't fixed.
  const labels: Record<number, number[]> = {}
  for (const { fuid, label } of labelledFriendsOf(data, uid))
    (labels[fuid] ??= []).push(label)
  return labels
}

export function labelsOf(data: Data, { uid }: Member): FriendLabel[] {
  // Has to come before both queries, or a newly invited friend would be missing from this reply.
  updateFansLabel(data, uid)
  const labelled = labelledFriendsOf(data, uid)
  return data.db.select().from(friendLabels).where(eq(friendLabels.uid, uid)).orderBy(friendLabels.place, friendLabels.id).all().map(({ id, name, system_key }) => {
    const friends = labelled.filter(({ label }) => label === id)
    // An empty remark falls back to the nickname.
    const names = friends.slice(0, MAX_PREVIEW_NAMES).map(({ name, nickname }) => name || nickname)
    // Seven friends give a count of 7, five names and "…"; exactly five give no "…". A label
    // without friends is still listed, with count 0.
    return { id, name, system_key, member_count: friends.length, member_preview: names.join('、') + (friends.length > MAX_PREVIEW_NAMES ? '…' : '') }
  })
}

/** Names of the labels that the member has given a friend; for the member's own uid, names of all their labels. */
export function labelSummary(data: Data, { uid }: Member, fuid: number): string {
  const own = data.db.select({ name: friendLabels.name }).from(friendLabels).$dynamic()
  // The inner join keeps the labels that carry this friend. Friendship isn't checked here, so a
  // former friend's labels are still named.
  const carried = uid === fuid
    ? own
    : own.innerJoin(labelledFriends, and(eq(labelledFriends.label, friendLabels.id), eq(labelledFriends.fuid, fuid)))
  return carried.where(eq(friendLabels.uid, uid)).orderBy(friendLabels.place, friendLabels.id).all().map(({ name }) => name).join('、')
}

/** Replaces the friends of a label; uids that aren't friends are skipped. */
function setFriendsOfLabel(data: Data, { uid }: Member, label: number, fuids: number[]) {
  // Clearing first means that the inserts can't collide with old pairs, and that an empty list
  // empties the label. The caller must have checked that the label is the member's own.
  data.remove(labelledFriends, { label })
  const wanted = new Set(fuids)
  // Going through the friendships instead of the given uids also drops duplicates.
  const rows = data.rows(friendships, { uid }).filter(({ fuid }) => wanted.has(fuid)).map(({ fuid }) => ({ label, fuid }))
  // Splits long lists to limit the values bound per statement: 2500 rows become inserts of 1000,
  // 1000 and 500.
  for (let at = 0; at < rows.length; at += 1000)
    data.db.insert(labelledFriends).values(rows.slice(at, at + 1000)).run()
}

/** Replaces the labels of one friend. */
export function setLabelsOfFriend(data: Data, me: Member, fuid: number, ids: number[]) {
  const own = data.rows(friendLabels, { uid: me.uid }).map(({ id }) => id)
  if (!own.length)
    return
  // Limited to the member's own labels, because others may have labelled the same person.
  data.db.delete(labelledFriends).where(and(eq(labelledFriends.fuid, fuid), inArray(labelledFriends.label, own))).run()
  // Filtering the own ids drops foreign and repeated ones: own 3, 5, 8 and given 5, 5, 99 leave
  // one row for 5.
  const rows = own.filter(id => ids.includes(id)).map(label => ({ label, fuid }))
  if (rows.length)
    data.db.insert(labelledFriends).values(rows).run()
}

const MAX_NAME_LENGTH = 32

/** Renames the label with this id, or adds one if the id is 0, and sets its friends. */
export function saveFriendLabel(data: Data, me: Member, id: number, name: string, fuids: number[]) {
  if (!name || name.length > MAX_NAME_LENGTH)
    throw new Refusal('请填写标签名称')
  if (id) {
    // Must precede the change, which filters by id alone and would otherwise rename another
    // member's label.
    findFriendLabel(data, me, id)
    data.change(friendLabels, { id }, { name })
    setFriendsOfLabel(data, me, id, fuids)
    return
  }
  // The maximum covers the labels of all members. This leaves gaps in one member's places, which
  // don't matter for sorting; in an empty table the first place is 1.
  const last = data.db.select({ place: max(friendLabels.place) }).from(friendLabels).get()?.place ?? 0
  setFriendsOfLabel(data, me, data.add(friendLabels, { uid: me.uid, name, place: last + 1 }).id, fuids)
}

export function removeFriendLabel(data: Data, me: Member, id: number) {
  const label = findFriendLabel(data, me, id)
  if (label.system_key)
    throw new Refusal('该标签由系统维护，不可删除')
  // Pairs go first, so that none is left pointing to a deleted label.
  data.remove(labelledFriends, { label: label.id })
  data.remove(friendLabels, { id: label.id })
}

export function reorderFriendLabels(data: Data, { uid }: Member, ids: number[]) {
  // Ids 8, 3 get places 1 and 2. Labels that aren't listed keep their place, and equal places are
  // sorted by id.
  ids.forEach((id, index) => data.change(friendLabels, { id, uid }, { place: index + 1 }))
}
