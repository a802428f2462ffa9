/*
 * Manages the labels for friends, from the side of a label (its name and friends) and from the
 * side of one friend (which labels are set). Unlike a followed member, a friend can have several
 * labels, so labelledFriendsOf gives one row for each pair of friend and label, and the handlers
 * filter those rows by either column. Changes go through friendlabel/save, which picks one of the
 * actions by name.
 */
import { inArray } from 'drizzle-orm'
import type { LabelsOfFriend } from '../../src/page-member/friend-label-assign/friendLabelAssign.dto'
import type { CandidateRow, LabelCandidatesReply } from '../../src/page-member/friend-label-edit/friendLabelEdit.dto'
import type { FriendLabelsReply } from '../../src/page-member/friend-labels/friendLabels.dto'
import { nameFor } from '../chat/messages'
import { findMember } from '../data/members'
import { findFriendship, friendships } from '../data/relations'
import { type Friend, friendsOf, signedFriends } from '../members/contacts'
import { findFriendLabel, labelledFriendsOf, labelsOf, setLabelsOfFriend, removeFriendLabel, reorderFriendLabels, saveFriendLabel } from '../members/friendLabels'
import type { Call, Routes } from '../routing'
import { idsIn, Refusal, signedIn, success, text, whole } from '../routing'

/**
 * Used for the pages and for selected_rows alike, so the app can treat both as the same kind of
 * row.
 */
const candidate = ({ fuid, letter, remark, nickname }: Friend): CandidateRow => ({ fuid, letter, remark, nickname })

function namedFriend({ data, params }: Call, uid: number) {
  const friend = findMember(data, whole(params.fuid))
  // A member who does not exist and one who is no friend are refused in the same way.
  if (!friend || !findFriendship(data, uid, friend.uid))
    throw new Refusal('对方还不是您的好友', { redirect: 'back' })
  return friend
}

const actions: Record<string, (call: Call) => unknown> = {
  save_label(call) {
    const { id, name, fuids } = call.params
    saveFriendLabel(call.data, signedIn(call), whole(id), text(name), idsIn(fuids))
    return success('保存成功')
  },

  delete(call) {
    removeFriendLabel(call.data, signedIn(call), whole(call.params.label_id))
    return success('已删除')
  },

  reorder(call) {
    reorderFriendLabels(call.data, signedIn(call), idsIn(call.params.order_ids))
    return success('已保存')
  },

  sync_friend_labels(call) {
    const me = signedIn(call)
    // namedFriend runs while the arguments are evaluated, so a stranger is refused before any
    // label is changed.
    setLabelsOfFriend(call.data, me, namedFriend(call, me.uid).uid, idsIn(call.params.label_ids))
    return success('已保存')
  },
}

export const routes: Routes = {
  'friendlabel/main'(call): FriendLabelsReply {
    return { title: '好友标签', labels: labelsOf(call.data, signedIn(call)) }
  },

  'friendlabel/detail'(call) {
    const me = signedIn(call)
    // Looks the label up first, so that a wrong id is not mistaken for a label without friends.
    const { id } = findFriendLabel(call.data, me, whole(call.params.label_id))
    return { fuids: labelledFriendsOf(call.data, me.uid).filter(({ label }) => label === id).map(({ fuid }) => fuid) }
  },

  'friendlabel/candidates'(call): LabelCandidatesReply {
    const { data, params } = call
    const me = signedIn(call)
    const { page, ...reply } = signedFriends(call, me.uid, candidate)
    // The selection concerns the whole label, not a page, so it is sent once with the first page.
    if (page > 1)
      return reply

    // 0 means that there is no label yet; the reply then has no label to edit.
    const id = whole(params.label_id)
    // A friend with labels 1 and 2 appears here twice, which is why labelled_fuids passes through
    // a set.
    const labelled = labelledFriendsOf(data, me.uid)
    // These friends may lie beyond the first page. selected_rows therefore brings their rows
    // along, so that they can be shown before their page is loaded.
    const selected = labelled.filter(({ label }) => label === id).map(({ fuid }) => fuid)
    return {
      ...reply,
      label: id ? findFriendLabel(data, me, id) : undefined,
      selected_fuids: selected,
      labelled_fuids: [...new Set(labelled.map(({ fuid }) => fuid))],
      selected_rows: friendsOf(data, me.uid, inArray(friendships.fuid, selected)).all().map(candidate),
    }
  },

  'friendlabel/forfriend'(call): LabelsOfFriend {
    const me = signedIn(call)
    const friend = namedFriend(call, me.uid)
    const selected = labelledFriendsOf(call.data, me.uid).filter(({ fuid }) => fuid === friend.uid)
    return { title: '好友标签', friend_display: nameFor(call.data, me, friend), labels: labelsOf(call.data, me), selected_label_ids: selected.map(({ label }) => label) }
  },

  'friendlabel/save'(call) {
    const name = text(call.params.action)
    // Accepts own keys only; names inherited from Object.prototype are no actions.
    if (!Object.hasOwn(actions, name))
      throw new Refusal('参数错误')
    return actions[name]!(call)
  },
}
