import type { MemberAction } from '../../src/shared/groups/memberRules'
import type { Group, GroupMember } from '../data/groups'
import type { Member } from '../data/members'
import type { Call } from '../routing'
import { buildMemberActions } from '../../src/shared/groups/memberRules'
import { now } from '../base/dates'
import { findGroup, findGroupMember, isManager } from '../data/groups'
import { Refusal, signedIn, whole } from '../routing'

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

const withGroupId = (call: Call, gid: unknown): Call => ({ ...call, params: { ...call.params, gid } })

/** Refuses what belongs to tools that nobody pays for any longer. */
export function withActiveTools<Place extends { group: Group }>(place: Place): Place {
  if (place.group.tools_until <= now())
    throw new Refusal('群素材库/群积分/群课程未开通或已到期', { redirect: 'back' })
  return place
}

/** A group whose material library, points and courses are paid for, for its members. */
export const toolGroup = (call: Call, gid: unknown) => withActiveTools(ownGroup(withGroupId(call, gid)))

/** The same for what only the group's managers may do. */
export const managedToolGroup = (call: Call, gid: unknown) => withActiveTools(managedGroup(withGroupId(call, gid)))

/** The member whom somebody wants to do something to, if the rules allow it. */
export function targetMember(call: Call, action: MemberAction): { group: Group, member: GroupMember } {
  const { me, group } = managedGroup(call)
  const member = findGroupMember(call.data, group.id, whole(call.params.uid))
  if (!member)
    throw new Refusal('该成员已不在群内')
  const actions = buildMemberActions({ userId: me.uid }, { uid: member.uid, status: 1, ismanager: Number(member.manager) }, { uid: group.uid, ismanager: true })
  if (!actions.includes(action))
    throw new Refusal('您无权操作该成员')
  return { group, member }
}
