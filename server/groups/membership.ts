/*
 * Creates groups, adds members to them and handles applications to join. A new group writes its
 * first membership rows directly, while later joins go through addMember, which also settles a
 * stored mute, an open application and the inviter's reward. The system message and the welcome
 * follow once the rows exist. Limits are checked in decideApplication and checkPaidJoin, not in
 * joinGroup or addFriends, so callers of those two must have checked them before.
 */
import { staticUrl } from '../base/addresses'
import type { Data } from '../base/database'
import { now } from '../base/dates'
import { escapeText } from '../chat/chatHtml'
import { sendSystemMessage } from '../chat/messages'
import { balanceOf } from '../data/accounts'
import type { Group, GroupMember } from '../data/groups'
import { changeGroup, findGroup, findGroupMember, groupApplications, groupExclusions, groupMembers, groupMutes, groups, managersOf } from '../data/groups'
import type { Member } from '../data/members'
import { activeMember, findMember, joinsGroupsDirectly } from '../data/members'
import { isBlockedEitherWay, findFriendship } from '../data/relations'
import { isTeenager } from '../members/teenagerMode'
import { Refusal } from '../routing'
import { checkMayCreate, isFull, mayJoinMore } from './groupLimits'
import type { Invitation } from './invitations'
import { rewardInvitation } from './points'

const MAX_CHOSEN = 50
const MAX_NAME_LENGTH = 30

/**
 * Creates a group with the friends who allow to be added to groups; the caller invites the others. The group is named
 * after its members at first.
 */
export function createGroupOfFriends(data: Data, me: Member, uids: number[], position: string): Group {
  // The Set keeps a uid sent twice from counting as two friends. Strangers, blocked members and
  // uids without an active member are dropped silently.
  const friends = [...new Set(uids)].filter(uid => findFriendship(data, me.uid, uid) && !isBlockedEitherWay(data, me.uid, uid))
    .flatMap(uid => activeMember(data, uid) ?? [])
  // Counts what is left after the filter: three chosen uids with two strangers among them leave
  // one friend and are refused.
  if (friends.length < 2 || friends.length > MAX_CHOSEN)
    throw new Refusal(`请选择2到${MAX_CHOSEN}位好友`)
  const names = [me, ...friends].map(({ nickname }) => nickname).join('、')
  // The ellipsis counts towards the limit: 35 characters become the first 29 and "…", 30 in all.
  const name = names.length > MAX_NAME_LENGTH ? `${names.slice(0, MAX_NAME_LENGTH - 1)}…` : names
  // Friends who don't join directly or have reached their limit still appear in the name, but get
  // no membership row here.
  return createGroup(data, me, { name, pic: staticUrl('groups/default.svg'), position: /^[\d.]+,[\d.]+$/.test(position) ? position : '' }, friends.filter(friend => joinsGroupsDirectly(data, friend.uid) && mayJoinMore(data, friend)))
}

/** Creates a group; `friends` are members from the start. */
export function createGroup(data: Data, me: Member, fields: Omit<typeof groups.$inferInsert, 'uid'>, friends: Member[] = []): Group {
  // Comes before the first write; its result is unused, so an exception is what stops the
  // creation.
  checkMayCreate(data, me)
  const group = data.add(groups, { ...fields, uid: me.uid })
  // The founder needs a membership row too, with inviter 0 for "nobody". These rows bypass
  // addMember, so no invitation reward is paid for them.
  for (const { uid } of [me, ...friends])
    data.add(groupMembers, { gid: group.id, uid, inviter: uid === me.uid ? 0 : me.uid })
  sendSystemMessage(data, group, `${escapeText(me.nickname)} 创建了群聊`, { joinGroup: true })
  return group
}

/**
 * The nickname is the member's own text and ends up in HTML, so it has to be escaped here.
 */
const linkTo = ({ uid, nickname }: Member) => `<a href="member/index?uid=${uid}">${escapeText(nickname)}</a>`

const joinLine = (member: Member, inviter?: Member) => `${inviter ? `${linkTo(inviter)} 邀请 ` : ''}${linkTo(member)} 加入了群聊`

function addMember(data: Data, gid: number, uid: number, invitation: Pick<GroupMember, 'inviter' | 'invite_source'>) {
  // Read before the row is removed below: the mute moves into the membership row, so joining
  // doesn't lift it.
  const notalking = data.find(groupMutes, { gid, uid })?.notalking
  data.add(groupMembers, { gid, uid, notalking, ...invitation })
  data.remove(groupMutes, { gid, uid })
  // Settles an application also when the member came in another way, so that managers can't decide
  // it afterwards.
  data.change(groupApplications, { gid, uid }, { status: 1 })
  if (invitation.inviter)
    rewardInvitation(data, gid, invitation.inviter, uid)
}

export function joinGroup(data: Data, group: Group, member: Member, invitation: Invitation) {
  addMember(data, group.id, member.uid, invitation)
  sendSystemMessage(data, group, joinLine(member, findMember(data, invitation.inviter)), { joinGroup: true })
  sendWelcome(data, group)
}

/** Adds several friends of a member to a group, with a single system message. */
export function addFriends(data: Data, group: Group, me: Member, friends: Member[]) {
  for (const { uid } of friends)
    addMember(data, group.id, uid, { inviter: me.uid, invite_source: 'friend' })
  // One friend gets the line with links. For five, the first three names are listed, followed by
  // 等5人. joinLine already returns HTML, so it must stay outside escapeText.
  const [first, ...others] = friends
  const names = friends.slice(0, 3).map(({ nickname }) => nickname).join('、')
  const line = first && !others.length ? joinLine(first, me) : escapeText(`${me.nickname} 邀请 ${names}${friends.length > 3 ? ` 等${friends.length}人` : ''} 加入了群聊`)
  sendSystemMessage(data, group, line, { joinGroup: true })
  sendWelcome(data, group)
}

/** Sends the group's welcome message, at most once per `welcome_interval` minutes. */
function sendWelcome(data: Data, { id }: Group) {
  // Reads the group again, because the caller's object may hold an older `welcomed` and would let
  // a second welcome through.
  const group = findGroup(data, id)
  const welcomed = now()
  // Times are in seconds: with an interval of 10, a welcome at 1000 blocks the next until 1600. An
  // interval of 0 welcomes at each call.
  if (!group?.welcome || welcomed < group.welcomed + group.welcome_interval * 60)
    return
  changeGroup(data, group, { welcomed })
  sendSystemMessage(data, group, escapeText(group.welcome))
}

export function applyToGroup(data: Data, group: Group, { uid }: Member, content: string, invitation: Invitation) {
  const pair = { gid: group.id, uid }
  // Has to be read before the change below, which makes the row pending in any case.
  const isNew = !data.find(groupApplications, { ...pair, status: 0 })
  const application = { content, ...invitation, status: 0, remark: '', addtime: now() }
  // A member has one row per group. An earlier application, even a decided one, is overwritten and
  // pending again; a row is added if there was none to change.
  if (!data.change(groupApplications, pair, application))
    data.add(groupApplications, { ...pair, ...application })
  // Managers are notified once, not again when the member edits a pending application.
  if (isNew)
    managersOf(data, group).forEach(manager => data.push(manager, { type: 'groupapplys', gid: group.id, uid }))
}

export function decideApplication(data: Data, group: Group, uid: number, agreed: boolean, remark: string) {
  // Status 0 is pending, 1 accepted and 2 refused. A second manager who decides later finds no
  // pending row and is refused.
  const application = data.find(groupApplications, { gid: group.id, uid, status: 0 })
  const applicant = findMember(data, uid)
  if (!application || !applicant)
    throw new Refusal('该申请已被处理')
  const { inviter, invite_source } = application
  // The order matters: turning someone down needs no room, and an applicant who is already a
  // member is just marked as accepted, even in a full group. If a limit throws, the application
  // stays pending and can be accepted later.
  if (!agreed)
    data.change(groupApplications, { id: application.id }, { status: 2, remark })
  else if (findGroupMember(data, group.id, uid))
    data.change(groupApplications, { id: application.id }, { status: 1 })
  else if (isFull(data, group))
    throw new Refusal('该群人数已满')
  else if (!mayJoinMore(data, applicant))
    throw new Refusal('该用户加入的群组已达上限')
  else
    joinGroup(data, group, applicant, { inviter, invite_source })
}

/** Throws if a member can't join a paid group. Checked when the order is created, and again when it has been paid. */
export function checkPaidJoin(data: Data, group: Group, uid: number) {
  if (data.find(groupExclusions, { gid: group.id, uid }))
    throw new Refusal('该群不再接受您的加入')
  if (isFull(data, group))
    throw new Refusal('该群人数已满')
  if (!activeMember(data, group.uid) || isTeenager(data, group.uid))
    throw new Refusal('该群暂停付费加入')
  const member = findMember(data, uid)
  if (member && !mayJoinMore(data, member))
    throw new Refusal('您加入的群组已达上限')
  // The balance is in hundredths: a gift of 5 needs at least 500 on the founder's account.
  if (balanceOf(data, group.uid, 'credit1') < group.gift_credit1 * 100)
    throw new Refusal('群主的流量券不足，暂时无法加入')
}
