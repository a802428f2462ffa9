import type { MemberAction } from '../../src/core/groups/memberRules'
import type { InviteSource } from '../../src/core/groups/record'
import type { Data } from '../base/database'
import type { Group, GroupMember } from '../data/groups'
import type { Member } from '../data/members'
import type { Call } from '../routing'
import { and, eq, ne } from 'drizzle-orm'
import { kinds } from '../../src/core/chat'
import { buildMemberActions } from '../../src/core/groups/memberRules'
import { mutedUntil } from '../../src/core/groups/mutes'
import { HERE, staticUrl } from '../base/addresses'
import { now } from '../base/dates'
import { tellGroup } from '../chat/messages'
import { withdrawn } from '../chat/recalls'
import { escapeText } from '../chat/writing'
import { messages, sides } from '../data/conversations'
import { balanceOf } from '../data/credit'
import { changeGroup, findGroup, findGroupMember, groupApplications, groupExclusions, groupMembers, groupMutes, groups, isFounder, isManager, managersOf } from '../data/groups'
import { groupKey } from '../data/keys'
import { findMember } from '../data/members'
import { areApart, findFriendship } from '../data/relations'
import { Refusal, signedIn, whole } from '../routing'

export const MOST_MEMBERS = 2000

/** The group that a call is about, which anybody may look at. */
export function namedGroup({ data, params }: Pick<Call, 'data' | 'params'>): Group {
  const group = findGroup(data, whole(params.gid))
  if (!group)
    throw new Refusal('群组不存在', { redirect: 'back' })
  return group
}

/** The same for what only members get to see. */
export function ownGroup(call: Call): { me: Member, group: Group, membership: GroupMember } {
  const me = signedIn(call)
  const group = namedGroup(call)
  const membership = findGroupMember(call.data, group.id, me.uid)
  if (!membership)
    throw new Refusal('您还不是该群成员', { redirect: 'back' })
  return { me, group, membership }
}

/** And for what only its managers may do. */
export function managedGroup(call: Call): { me: Member, group: Group } {
  const { me, group } = ownGroup(call)
  if (!isManager(call.data, group, me.uid))
    throw new Refusal('您无权进行该操作')
  return { me, group }
}

export interface Invitation {
  /** who is credited, 0 for nobody */
  inviter: number
  invite_source: InviteSource
}

/** A link names its inviter by nothing but the uid, which anybody can write: only members of the group count. */
export function readInvitation({ data, params }: Call, { id }: Group): Invitation {
  return {
    inviter: findGroupMember(data, id, whole(params.invite_uid))?.uid ?? 0,
    invite_source: params.invite_source === 'scan' ? 'scan' : 'link',
  }
}

/** Leads to the group and tells who sent the visitor. */
export const invitationLink = (gid: number, uid: number) => `${HERE}/?fromuid=${uid}#/page-group/detail?gid=${gid}&fromuid=${uid}&invite_uid=${uid}`

const MOST_CHOSEN = 50
const LONGEST_NAME = 30

/** A group of the founder and of friends who don't shut each other out. It is called by their names until it gets one. */
export function createGroup(data: Data, me: Member, uids: number[], position: string): Group {
  const friends = [...new Set(uids)].filter(uid => findFriendship(data, me.uid, uid) && !areApart(data, me.uid, uid))
    .flatMap(uid => findMember(data, uid) ?? [])
  if (friends.length < 2 || friends.length > MOST_CHOSEN)
    throw new Refusal(`请选择2到${MOST_CHOSEN}位好友`)
  const names = [me, ...friends].map(({ nickname }) => nickname).join('、')
  const name = names.length > LONGEST_NAME ? `${names.slice(0, LONGEST_NAME - 1)}…` : names
  return foundGroup(data, me, { name, pic: staticUrl('groups/default.svg'), position: /^[\d.]+,[\d.]+$/.test(position) ? position : '' }, friends)
}

/** With the friends who are in it from the start. */
export function foundGroup(data: Data, me: Member, fields: Omit<typeof groups.$inferInsert, 'uid'>, friends: Member[] = []): Group {
  const group = data.add(groups, { ...fields, uid: me.uid })
  for (const { uid } of [me, ...friends])
    data.add(groupMembers, { gid: group.id, uid, inviter: uid === me.uid ? 0 : me.uid })
  tellGroup(data, group, `${escapeText(me.nickname)} 创建了群聊`, { joinGroup: true })
  return group
}

const linkTo = ({ uid, nickname }: Member) => `<a href="member/index?uid=${uid}">${escapeText(nickname)}</a>`

const joinLine = (member: Member, inviter?: Member) => `${inviter ? `${linkTo(inviter)} 邀请 ` : ''}${linkTo(member)} 加入了群聊`

function admit(data: Data, gid: number, uid: number, invitation: Pick<GroupMember, 'inviter' | 'invite_source'>) {
  const notalking = data.find(groupMutes, { gid, uid })?.notalking
  data.add(groupMembers, { gid, uid, notalking, ...invitation })
  data.remove(groupMutes, { gid, uid })
  data.change(groupApplications, { gid, uid }, { status: 1 })
}

export function joinGroup(data: Data, group: Group, member: Member, invitation: Invitation) {
  admit(data, group.id, member.uid, invitation)
  tellGroup(data, group, joinLine(member, findMember(data, invitation.inviter)), { joinGroup: true })
  welcome(data, group)
}

/** Friends whom somebody brings in together; the group hears of them once. */
export function bringIn(data: Data, group: Group, me: Member, friends: Member[]) {
  for (const { uid } of friends)
    admit(data, group.id, uid, { inviter: me.uid, invite_source: 'friend' })
  const [first, ...others] = friends
  const names = friends.slice(0, 3).map(({ nickname }) => nickname).join('、')
  const line = first && !others.length ? joinLine(first, me) : escapeText(`${me.nickname} 邀请 ${names}${friends.length > 3 ? ` 等${friends.length}人` : ''} 加入了群聊`)
  tellGroup(data, group, line, { joinGroup: true })
  welcome(data, group)
}

/** When many come at once, one welcome serves them all. */
function welcome(data: Data, { id }: Group) {
  const group = findGroup(data, id)
  const welcomed = now()
  if (!group?.welcome || welcomed < group.welcomed + group.welcome_interval * 60)
    return
  changeGroup(data, group, { welcomed })
  tellGroup(data, group, escapeText(group.welcome))
}

/** The members see the new notice at once, whoever wrote it has it already. */
export function changeNotice(data: Data, group: Group, notice: string, writer: number) {
  changeGroup(data, group, { notice, noticedate: Date.now() })
  for (const { uid } of data.rows(groupMembers, { gid: group.id })) {
    if (uid !== writer)
      data.push(uid, { type: 'changeNotice', groupId: group.id, noticeText: notice })
  }
}

export function applyToGroup(data: Data, group: Group, { uid }: Member, content: string, invitation: Invitation) {
  const pair = { gid: group.id, uid }
  const isNew = !data.find(groupApplications, { ...pair, status: 0 })
  const application = { content, ...invitation, status: 0, remark: '', addtime: now() }
  if (!data.change(groupApplications, pair, application))
    data.add(groupApplications, { ...pair, ...application })
  // Who only words a waiting application anew calls nobody again.
  if (isNew)
    managersOf(data, group).forEach(manager => data.push(manager, { type: 'groupapplys', gid: group.id, uid }))
}

export function decideApplication(data: Data, group: Group, uid: number, agreed: boolean, remark: string) {
  const application = data.find(groupApplications, { gid: group.id, uid, status: 0 })
  const applicant = findMember(data, uid)
  if (!application || !applicant)
    throw new Refusal('该申请已被处理')
  const { inviter, invite_source } = application
  if (!agreed)
    data.change(groupApplications, { id: application.id }, { status: 2, remark })
  else if (findGroupMember(data, group.id, uid))
    data.change(groupApplications, { id: application.id }, { status: 1 })
  else if (isFull(data, group))
    throw new Refusal('该群人数已满')
  else
    joinGroup(data, group, applicant, { inviter, invite_source })
}

/** For a place that is bought: when it is sold, and again when it has been paid. */
export function checkPlace(data: Data, group: Group, uid: number) {
  if (data.find(groupExclusions, { gid: group.id, uid }))
    throw new Refusal('该群不再接受您的加入')
  if (isFull(data, group))
    throw new Refusal('该群人数已满')
  if (balanceOf(data, group.uid, 'credit1') < group.gift_credit1 * 100)
    throw new Refusal('群主的流量券不足，暂时无法加入')
}

export function isFull(data: Data, { id, members_max }: Group) {
  return data.count(groupMembers, { gid: id }) >= (members_max || MOST_MEMBERS)
}

/** The member whom somebody wants to do something to, if the rules allow it. */
export function target(call: Call, action: MemberAction): { group: Group, member: GroupMember } {
  const { me, group } = managedGroup(call)
  const member = findGroupMember(call.data, group.id, whole(call.params.uid))
  if (!member)
    throw new Refusal('该成员已不在群内')
  const actions = buildMemberActions({ userId: me.uid }, { uid: member.uid, status: 1, ismanager: Number(member.manager) }, { uid: group.uid, ismanager: true })
  if (!actions.includes(action))
    throw new Refusal('您无权操作该成员')
  return { group, member }
}

/** The member's open chat closes or opens its input at once. */
export function mute(data: Data, { gid, uid }: GroupMember, preset: number) {
  data.change(groupMembers, { gid, uid }, { notalking: mutedUntil(preset) })
  data.signal(uid, { type: 'redialog' })
}

/** The group and its conversation are gone for this member. */
function endMembership(data: Data, gid: number, uid: number) {
  const key = groupKey(gid)
  const notalking = findGroupMember(data, gid, uid)?.notalking
  if (notalking)
    data.add(groupMutes, { gid, uid, notalking })
  data.remove(groupMembers, { gid, uid })
  data.remove(sides, { key, uid })
  data.push(uid, { type: 'rmdialog', ctypeid: key })
}

export interface Removal {
  /** takes back what the member has written */
  clearchat: boolean
  /** for good */
  reject: boolean
}

export function removeMember(data: Data, group: Group, { uid }: GroupMember, { clearchat, reject }: Removal) {
  endMembership(data, group.id, uid)
  if (reject)
    data.db.insert(groupExclusions).values({ gid: group.id, uid }).onConflictDoNothing().run()
  if (clearchat)
    withdrawMessages(data, group.id, uid)
}

function withdrawMessages(data: Data, gid: number, uid: number) {
  const key = groupKey(gid)
  data.db.update(messages)
    .set(withdrawn('管理员撤回了一条消息'))
    .where(and(eq(messages.key, key), eq(messages.uid, uid), ne(messages.highmode, kinds.system)))
    .run()
  data.rows(sides, { key }).forEach(side => data.signal(side.uid, { type: 'redialog' }))
}

/** A group doesn't outlive its founder's leaving. */
export function leaveGroup(data: Data, group: Group, uid: number) {
  if (!isFounder(group, uid))
    return endMembership(data, group.id, uid)
  const gid = group.id
  data.rows(groupMembers, { gid }).forEach(member => endMembership(data, gid, member.uid))
  data.remove(groupApplications, { gid })
  data.remove(groupExclusions, { gid })
  data.remove(groupMutes, { gid })
  data.remove(sides, { key: groupKey(gid) })
  data.remove(messages, { key: groupKey(gid) })
  data.remove(groups, { id: gid })
}
