/*
 * Manages the labels by which a member sorts those they follow. The label is a field of the follow
 * itself, with 0 for none, so each followed member has one at most and assigning another replaces
 * it. Functions that take a label id first check that the label belongs to the member.
 */
import { and, count, eq, inArray } from 'drizzle-orm'
import type { CountedLabel } from '../../src/page-member/follow-labels/followLabels.dto'
import type { Data } from '../base/database'
import { followLabels } from '../data/followLabels'
import type { Member } from '../data/members'
import { follows } from '../data/relations'
import { Refusal } from '../routing'

const MAX_NAME_LENGTH = 32

/**
 * Searches by id and owner together, so a label of somebody else is refused just like one that
 * doesn't exist.
 */
export function findFollowLabel(data: Data, { uid }: Member, id: number) {
  const label = data.find(followLabels, { id, uid })
  if (!label)
    throw new Refusal('标签不存在')
  return label
}

export function countedLabels({ db }: Data, { uid }: Member): CountedLabel[] {
  // The left join keeps labels that nobody has; counting follows.id, which is null for them, gives
  // 0 rather than 1.
  return db.select({ id: followLabels.id, name: followLabels.name, member_count: count(follows.id) }).from(followLabels)
    .leftJoin(follows, and(eq(follows.uid, uid), eq(follows.label, followLabels.id)))
    .where(eq(followLabels.uid, uid)).groupBy(followLabels.id).orderBy(followLabels.id).all()
}

/**
 * Sets the label of followed members, 0 for none. Members who aren't followed are skipped. Returns the number of
 * changes.
 */
export function labelFollowees(data: Data, me: Member, label: number, uids: number[]): number {
  // 0 removes the label and has no row that could be looked up.
  if (label)
    findFollowLabel(data, me, label)
  return data.db.update(follows).set({ label }).where(and(eq(follows.uid, me.uid), inArray(follows.fuid, uids))).run().changes
}

/** Creates a label, or renames the one with this id. */
export function saveFollowLabel(data: Data, me: Member, name: string, id?: number) {
  const { uid } = me
  if (!name || name.length > MAX_NAME_LENGTH)
    throw new Refusal(name ? `分组名称最多${MAX_NAME_LENGTH}字` : '请输入分组名称')
  const namesake = data.find(followLabels, { uid, name })
  // Saving a label under its present name is allowed. For a new label the id is undefined, so any
  // namesake is refused.
  if (namesake && namesake.id !== id)
    throw new Refusal('已有同名的分组')
  if (!id)
    return data.add(followLabels, { uid, name })
  // Must come before the change, which selects by id alone and would otherwise rename labels of
  // other members.
  const label = findFollowLabel(data, me, id)
  data.change(followLabels, { id }, { name })
  return label
}

/** Deletes a label; members who had it are still followed. */
export function removeFollowLabel(data: Data, me: Member, id: number) {
  findFollowLabel(data, me, id)
  // Follows go back to 0 before the label disappears, so none keeps the id of a deleted label and
  // they count as unlabelled.
  data.change(follows, { uid: me.uid, label: id }, { label: 0 })
  data.remove(followLabels, { id })
}
