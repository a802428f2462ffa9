import type { Data } from '../base/database'
import type { Group } from '../data/groups'
import { groupMembers, groups } from '../data/groups'
import type { Member } from '../data/members'
import { findMember } from '../data/members'
import { memberGroups, rightsOf } from '../members/memberGroups'
import { Refusal } from '../routing'

/* The limits of a group depend on its founder's present membership. */

/** How many members the group may have, 0 for no limit. */
export function memberLimitOf(data: Data, { uid }: Group): number {
  const founder = findMember(data, uid)
  return (founder ? rightsOf(founder) : memberGroups[1]!).members
}

export const freePlaces = (data: Data, group: Group) => (memberLimitOf(data, group) || Infinity) - data.count(groupMembers, { gid: group.id })

export const isFull = (data: Data, group: Group) => freePlaces(data, group) <= 0

/** Throws if the member has created as many groups as their membership allows. */
export function checkMayCreate(data: Data, me: Member, redirect?: string) {
  const { maxcreate } = rightsOf(me)
  if (data.count(groups, { uid: me.uid }) >= maxcreate)
    throw new Refusal(`您的会员等级最多可创建${maxcreate}个群组`, { redirect })
}

/** Whether the member may join another group; groups that they have created don't count. */
export const mayJoinMore = (data: Data, me: Member) =>
  data.count(groupMembers, { uid: me.uid }) - data.count(groups, { uid: me.uid }) < rightsOf(me).maxjoin
