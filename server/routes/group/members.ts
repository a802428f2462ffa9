/*
 * Serves one route, group/members, that reads and changes the membership of a group. A GET returns
 * a page of members, search results or one member's details. Other methods change a manager, mute,
 * remove a member or decide on an application, chosen by op first and then by the remove flag.
 * Reading goes through ownGroup, while changes go through targetMember or managedGroup, which get
 * the group and check the access.
 */
import { and, desc, eq } from 'drizzle-orm'
import type { GroupApplication, GroupMember, GroupMemberList } from '../../../src/core/groups/groups.dto'
import type { MemberInfoReply } from '../../../src/page-group/members/groupMembers.dto'
import { isValidForbiddenIndex } from '../../../src/shared/groups/mutes'
import { timeText } from '../../base/dates'
import { findGroupMember, groupApplications, groupMembers, isFounder, isManager } from '../../data/groups'
import { members } from '../../data/members'
import { managedGroup, ownGroup, targetMember } from '../../groups/access'
import { memberRow, membersFor } from '../../groups/groupInfo'
import { decideApplication } from '../../groups/joining/applications'
import { mute, removeMember } from '../../groups/members'
import { paged } from '../../paging'
import type { Call, Routes } from '../../routing'
import { Refusal, success, text, whole } from '../../routing'

const PAGE_SIZE = 200
const MAX_FOUND = 100
const MAX_REMARK_LENGTH = 200

/**
 * Lists the applications with status 0, which are those not decided yet, newest first. The inner
 * join leaves out an application whose applicant has no row in members. After the application is
 * taken out of the row, person holds just the nickname and avatar, which are spread into the
 * result.
 */
function waiting({ data }: Call, gid: number): GroupApplication[] {
  return data.db
    .select({ application: groupApplications, nickname: members.nickname, avatar: members.avatar })
    .from(groupApplications)
    .innerJoin(members, eq(members.uid, groupApplications.uid))
    .where(and(eq(groupApplications.gid, gid), eq(groupApplications.status, 0)))
    .orderBy(desc(groupApplications.addtime))
    .all()
    .map(({ application: { id, uid, content, status, remark, addtime }, ...person }) => ({ id, uid, content, status, remark, ...person, datetime: timeText(addtime) }))
}

function memberPage(call: Call): GroupMemberList {
  const { data } = call
  const { me, group } = ownGroup(call)
  const ismanager = isManager(data, group, me.uid)
  // Counts the whole group, not the page: in a group of 450 the total stays 450 however many rows
  // the list holds. The pending applications further down are filled in for managers and left
  // empty for others.
  const total = data.count(groupMembers, { gid: group.id })
  const { list, has_more, pagesize } = paged(call, membersFor(data, group, me.uid), PAGE_SIZE)
  return {
    title: '群成员',
    groupname: group.name,
    group: { id: group.id, uid: group.uid, ismanager, isfounder: isFounder(group, me.uid) },
    members: list.map(member => memberRow(group, member)),
    newapplys: ismanager ? waiting(call, group.id) : [],
    total,
    display_total: total,
    has_more,
    pagesize,
  }
}

function search(call: Call): { members: GroupMember[] } {
  const { me, group } = ownGroup(call)
  // Returns at most 100 matches and does not tell the client when there were more.
  const found = membersFor(call.data, group, me.uid, text(call.params.keyword)).limit(MAX_FOUND).all()
  return { members: found.map(member => memberRow(group, member)) }
}

/**
 * Answers not_member: 1 instead of refusing when the uid is not in the group or has no member
 * record, so the client can still show something. A nickname set for this group wins over the
 * member's own, and an empty one falls back to it.
 */
function memberInfo(call: Call): MemberInfoReply {
  const { me, group } = ownGroup(call)
  const uid = whole(call.params.uid)
  const isfounder = Number(isFounder(group, me.uid))
  const membership = findGroupMember(call.data, group.id, uid)
  const person = call.data.find(members, { uid })
  if (!membership || !person)
    return { isfounder, not_member: 1 }
  return { isfounder, not_member: 0, member: memberRow(group, { ...membership, name: membership.nickname || person.nickname, avatar: person.avatar }) }
}

function setManager(call: Call) {
  // Only ismanager 1 appoints; other values take the role away. The action name given to
  // targetMember follows the same choice, so each direction gets its own access check.
  const manager = whole(call.params.ismanager) === 1
  const { member } = targetMember(call, manager ? 'set_admin' : 'cancel_admin')
  call.data.change(groupMembers, { id: member.id }, { manager })
  // Tells the member concerned, not the caller, that something in their conversation changed.
  call.data.signal(member.uid, { type: 'redialog' })
  return success(manager ? '已设为管理员' : '已取消管理员')
}

function setForbidden(call: Call) {
  // This is an index into the preset mute durations, not a length of time. Index 0 lifts the mute,
  // as the reply below shows.
  const preset = whole(call.params.forbidden)
  if (!isValidForbiddenIndex(preset))
    throw new Refusal('参数错误')
  mute(call.data, targetMember(call, 'mute').member, preset)
  return success(preset ? '已禁言' : '已解除禁言')
}

function remove(call: Call) {
  const { group, member } = targetMember(call, 'remove')
  removeMember(call.data, group, member, { clearchat: whole(call.params.clearchat) === 1, reject: whole(call.params.reject) === 1 })
  return success('已移出群组')
}

function decide(call: Call) {
  const status = whole(call.params.status)
  // 1 accepts and 2 declines. Other values are refused, since the code below treats all but 1 as
  // declining.
  if (status !== 1 && status !== 2)
    throw new Refusal('参数错误')
  const { group } = managedGroup(call)
  // The remark is cut to 200 characters rather than refused when it is longer.
  decideApplication(call.data, group, whole(call.params.uid), status === 1, text(call.params.remark).slice(0, MAX_REMARK_LENGTH))
  return success(status === 1 ? '已同意进群' : '已拒绝')
}

export const routes: Routes = {
  'group/members'(call) {
    // The remove parameter is renamed because the function remove is called below.
    const { op, remove: removed, auditsubmit } = call.params
    if (call.method === 'GET')
      return op === 'memberinfo' ? memberInfo(call) : op === 'search' ? search(call) : memberPage(call)
    if (op === 'setmanager')
      return setManager(call)
    if (op === 'setforbidden')
      return setForbidden(call)
    // Removing and deciding share this confirmation; the two op branches above return before it.
    if (text(auditsubmit) !== 'true')
      throw new Refusal('参数错误')
    return whole(removed) === 1 ? remove(call) : decide(call)
  },
}
