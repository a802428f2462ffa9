/*
 * Adds, renames, deletes and sorts a member's friend labels. Renaming and deleting first look the
 * label up by number and owner, because the writes that follow filter by number alone; sorting
 * puts the owner into its filter instead.
 */
import { max } from 'drizzle-orm'
import type { Data } from '../base/database'
import { friendLabels, labelledFriends } from '../data/labels'
import type { Member } from '../data/members'
import { Refusal } from '../routing'
import { findFriendLabel, setFriendsOfLabel } from './friendLabels'

const MAX_NAME_LENGTH = 32

/** Renames the label with this number, or adds one when it is 0, and sets the friends who carry it. */
export function saveFriendLabel(data: Data, me: Member, id: number, name: string, fuids: number[]) {
  if (!name || name.length > MAX_NAME_LENGTH)
    throw new Refusal('请填写标签名称')
  // Number 0 is falsy and leads on to adding.
  if (id) {
    findFriendLabel(data, me, id)
    data.change(friendLabels, { id }, { name })
    setFriendsOfLabel(data, me, id, fuids)
    return
  }
  // A new label goes behind all existing ones; without any, max yields null and the place becomes
  // 1.
  const last = data.db.select({ place: max(friendLabels.place) }).from(friendLabels).get()?.place ?? 0
  setFriendsOfLabel(data, me, data.add(friendLabels, { uid: me.uid, name, place: last + 1 }).id, fuids)
}

export function removeFriendLabel(data: Data, me: Member, id: number) {
  const label = findFriendLabel(data, me, id)
  if (label.system_key)
    throw new Refusal('该标签由系统维护，不可删除')
  data.remove(labelledFriends, { label: label.id })
  data.remove(friendLabels, { id: label.id })
}

export function reorderFriendLabels(data: Data, { uid }: Member, ids: number[]) {
  ids.forEach((id, index) => data.change(friendLabels, { id, uid }, { place: index + 1 }))
}
