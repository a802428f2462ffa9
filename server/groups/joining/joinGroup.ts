/*
 * Turns people into members of a group, one at a time in `joinGroup` or several at once in
 * `addFriends`. Both store the memberships first, then announce them in the chat, and send the
 * welcome message last. Nothing here checks limits, exclusions or fees, so callers have to do that
 * beforehand.
 */
import type { Data } from '../../base/database'
import { now } from '../../base/dates'
import { escapeText } from '../../chat/chatHtml'
import { sendSystemMessage } from '../../chat/messages'
import type { Group, GroupMember } from '../../data/groups'
import { changeGroup, findGroup, groupApplications, groupMembers, groupMutes } from '../../data/groups'
import type { Member } from '../../data/members'
import { findMember } from '../../data/members'
import { rewardInvitation } from '../points'
import type { Invitation } from './invitations'

/**
 * The result is HTML, so the nickname has to be escaped here; callers insert the link as it is.
 */
const linkTo = ({ uid, nickname }: Member) => `<a href="member/index?uid=${uid}">${escapeText(nickname)}</a>`

const joinLine = (member: Member, inviter?: Member) => `${inviter ? `${linkTo(inviter)} 邀请 ` : ''}${linkTo(member)} 加入了群聊`

function addMember(data: Data, gid: number, uid: number, invitation: Pick<GroupMember, 'inviter' | 'invite_source'>) {
  // A mute kept from an earlier membership has to be read before its row is removed below. It then
  // continues in the new membership.
  const notalking = data.find(groupMutes, { gid, uid })?.notalking
  data.add(groupMembers, { gid, uid, notalking, ...invitation })
  data.remove(groupMutes, { gid, uid })
  data.change(groupApplications, { gid, uid }, { status: 1 })
  // An inviter of 0 means nobody, so there is no one to reward.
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
  const [first, ...others] = friends
  // A single friend is announced with links, several as plain text that is escaped as a whole. Of
  // five friends, three are named, followed by 等5人.
  const names = friends.slice(0, 3).map(({ nickname }) => nickname).join('、')
  const line = first && !others.length ? joinLine(first, me) : escapeText(`${me.nickname} 邀请 ${names}${friends.length > 3 ? ` 等${friends.length}人` : ''} 加入了群聊`)
  sendSystemMessage(data, group, line, { joinGroup: true })
  sendWelcome(data, group)
}

/** Sends the group's welcome message, at most once per `welcome_interval` minutes. */
function sendWelcome(data: Data, { id }: Group) {
  // Reads the group again, because the one passed in may hold an older `welcomed`. With an
  // interval of 10 and a last welcome at 1000, nothing is sent before 1600.
  const group = findGroup(data, id)
  const welcomed = now()
  if (!group?.welcome || welcomed < group.welcomed + group.welcome_interval * 60)
    return
  changeGroup(data, group, { welcomed })
  sendSystemMessage(data, group, escapeText(group.welcome))
}
