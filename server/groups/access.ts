import type { MemberAction } from '../../src/shared/groups/memberRules'
import { buildMemberActions } from '../../src/shared/groups/memberRules'
import { now } from '../base/dates'
import type { Group, GroupMember } from '../data/groups'
import { findGroup, findGroupMember, isManager } from '../data/groups'
import type { Member } from '../data/members'
import type { Call } from '../routing'
import { Refusal, signedIn, whole } from '../routing'

/** The group that a request names; anybody may view it. */
export function namedGroup({ data, params }: Pick<Call, 'data' | 'params'>): Group {
  const group = findGroup(data, whole(params.gid))
  if (!group)
    throw new Refusal('群组不存在', { redirect: 'back' })
  return group
}

/** The named group; throws unless the caller is a member. */
export function ownGroup(call: Call): { me: Member, group: Group, membership: GroupMember } {
  const me = signedIn(call)
  const group = namedGroup(call)
  const membership = findGroupMember(call.data, group.id, me.uid)
  if (!membership)
    throw new Refusal('您还不是该群成员', { redirect: 'back' })
  return { me, group, membership }
}

/** The named group; throws unless the caller manages it. */
export function managedGroup(call: Call): { me: Member, group: Group } {
  const { me, group } = ownGroup(call)
  if (!isManager(call.data, group, me.uid))
    throw new Refusal('您无权进行该操作')
  return { me, group }
}

const withGroupId = (call: Call, gid: unknown): Call => ({ ...call, params: { ...call.params, gid } })

/**
 * Throws unless the group's tools (material library, points and courses) are paid for; otherwise returns its argument.
 */
export function withActiveTools<Access extends { group: Group }>(access: Access): Access {
  if (access.group.tools_until <= now())
    throw new Refusal('群素材库/群积分/群课程未开通或已到期', { redirect: 'back' })
  return access
}

/** A group with active tools; throws unless the caller is a member. */
export const toolGroup = (call: Call, gid: unknown) => withActiveTools(ownGroup(withGroupId(call, gid)))

/** A group with active tools; throws unless the caller manages it. */
export const managedToolGroup = (call: Call, gid: unknown) => withActiveTools(managedGroup(withGroupId(call, gid)))

/** The group member that a request names; throws unless the caller may perform this action on them. */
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
