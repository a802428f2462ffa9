/*
 * Creates groups, either from chosen friends or from given fields. createGroupOfFriends settles
 * the name, the position and who joins at once, then createGroup checks the caller's limit, adds
 * the rows and announces the group.
 */
import { staticUrl } from '../base/addresses'
import type { Data } from '../base/database'
import { escapeText } from '../chat/chatHtml'
import { sendSystemMessage } from '../chat/messages'
import type { Group } from '../data/groups'
import { groupMembers, groups } from '../data/groups'
import type { Member } from '../data/members'
import { activeMember, joinsGroupsDirectly } from '../data/members'
import { isBlockedEitherWay, findFriendship } from '../data/relations'
import { Refusal } from '../routing'
import { checkMayCreate, mayJoinMore } from './groupLimits'

const MAX_CHOSEN = 50
const MAX_NAME_LENGTH = 30

/**
 * Creates a group with the friends who allow to be added to groups; the caller invites the others. The group is named
 * after its members at first.
 */
export function createGroupOfFriends(data: Data, me: Member, uids: number[], position: string): Group {
  // Repeated uids, strangers, blocked and inactive members drop out before the count is checked,
  // so [2, 3, 3] counts as two friends.
  const friends = [...new Set(uids)].filter(uid => findFriendship(data, me.uid, uid) && !isBlockedEitherWay(data, me.uid, uid))
    .flatMap(uid => activeMember(data, uid) ?? [])
  if (friends.length < 2 || friends.length > MAX_CHOSEN)
    throw new Refusal(`请选择2到${MAX_CHOSEN}位好友`)
  const names = [me, ...friends].map(({ nickname }) => nickname).join('、')
  // Cutting to 29 leaves room for the ellipsis within the 30.
  const name = names.length > MAX_NAME_LENGTH ? `${names.slice(0, MAX_NAME_LENGTH - 1)}…` : names
  // Friends filtered out here still count towards the minimum of two and appear in the name.
  return createGroup(data, me, { name, pic: staticUrl('groups/default.svg'), position: /^[\d.]+,[\d.]+$/.test(position) ? position : '' }, friends.filter(friend => joinsGroupsDirectly(data, friend.uid) && mayJoinMore(data, friend)))
}

/** Creates a group; `friends` are members from the start. */
export function createGroup(data: Data, me: Member, fields: Omit<typeof groups.$inferInsert, 'uid'>, friends: Member[] = []): Group {
  checkMayCreate(data, me)
  const group = data.add(groups, { ...fields, uid: me.uid })
  // The creator becomes a member too, with 0 as inviter.
  for (const { uid } of [me, ...friends])
    data.add(groupMembers, { gid: group.id, uid, inviter: uid === me.uid ? 0 : me.uid })
  sendSystemMessage(data, group, `${escapeText(me.nickname)} 创建了群聊`, { joinGroup: true })
  return group
}
