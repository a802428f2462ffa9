/*
 * Restricts and ends memberships, up to dissolving a whole group. Removing a member and leaving
 * both go through `endMembership`, which deletes the membership and the conversation and tells the
 * member's app. Mutes outlive a membership in `groupMutes`, from where `addMember` in joinGroup.ts
 * restores them.
 */
import { and, eq, ne } from 'drizzle-orm'
import { kinds } from '../../src/shared/chat'
import { mutedUntil } from '../../src/shared/groups/mutes'
import type { Data } from '../base/database'
import { recalledFields } from '../chat/recalls'
import { groupChatKey } from '../data/conversationKeys'
import { messages, participants } from '../data/conversations'
import { courses } from '../data/courses'
import type { Group, GroupMember } from '../data/groups'
import { findGroupMember, groupApplications, groupExclusions, groupMembers, groupMutes, groups, isFounder } from '../data/groups'
import { materialCategories, materials } from '../data/materials'
import { closePoints } from './points'

/** Mutes or unmutes a member; their open chat reloads at once. */
export function mute(data: Data, { gid, uid }: GroupMember, preset: number) {
  data.change(groupMembers, { gid, uid }, { notalking: mutedUntil(preset) })
  data.signal(uid, { type: 'redialog' })
}

/** Removes a member with their conversation. Their mute is stored, since it continues if they rejoin. */
function endMembership(data: Data, gid: number, uid: number) {
  const key = groupChatKey(gid)
  // Has to be read before the membership is removed, as the mute is stored in that row.
  const notalking = findGroupMember(data, gid, uid)?.notalking
  if (notalking)
    data.add(groupMutes, { gid, uid, notalking })
  data.remove(groupMembers, { gid, uid })
  data.remove(participants, { key, uid })
  data.push(uid, { type: 'rmdialog', ctypeid: key })
}

interface Removal {
  /** recalls all messages of the member */
  clearchat: boolean
  /** prevents the member from rejoining */
  reject: boolean
}

/**
 * The membership ends first, so the removed member is no longer a participant when
 * `recallMessages` tells the others to reload.
 */
export function removeMember(data: Data, group: Group, { uid }: GroupMember, { clearchat, reject }: Removal) {
  endMembership(data, group.id, uid)
  // A member who is excluded already stays so; the conflict is ignored instead of raising an
  // error.
  if (reject)
    data.db.insert(groupExclusions).values({ gid: group.id, uid }).onConflictDoNothing().run()
  if (clearchat)
    recallMessages(data, group.id, uid)
}

function recallMessages(data: Data, gid: number, uid: number) {
  const key = groupChatKey(gid)
  // The messages stay as rows and are overwritten with the recalled fields. System messages are
  // left alone, even those stored under this member's uid.
  data.db.update(messages)
    .set(recalledFields('管理员撤回了一条消息'))
    .where(and(eq(messages.key, key), eq(messages.uid, uid), ne(messages.highmode, kinds.system)))
    .run()
  data.rows(participants, { key }).forEach(participant => data.signal(participant.uid, { type: 'redialog' }))
}

/** Leaves a group; when its founder leaves, the group is dissolved. */
export function leaveGroup(data: Data, group: Group, uid: number) {
  if (!isFounder(group, uid))
    return endMembership(data, group.id, uid)
  const gid = group.id
  // Runs while the group and its memberships still exist; everything after this deletes them.
  closePoints(data, group)
  // Goes through each member, the founder included, so that the conversation disappears from
  // everyone's app.
  data.rows(groupMembers, { gid }).forEach(member => endMembership(data, gid, member.uid))
  data.remove(groupApplications, { gid })
  data.remove(groupExclusions, { gid })
  // Must follow the loop above, because `endMembership` adds a row here for each muted member.
  data.remove(groupMutes, { gid })
  data.remove(participants, { key: groupChatKey(gid) })
  data.remove(messages, { key: groupChatKey(gid) })
  data.remove(materials, { gid })
  data.remove(materialCategories, { gid })
  data.remove(courses, { gid })
  // The group itself goes last, after the rows that refer to it.
  data.remove(groups, { id: gid })
}
