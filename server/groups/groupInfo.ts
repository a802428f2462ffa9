/*
 * Reads groups and their members in the shape that clients receive. The results depend on the
 * viewer: groupInfo offers the upgrade to the founder alone, and membersFor names people as the
 * viewer knows them. Rows of membersFor fit memberRow, which adds the role and its styling.
 */
import { and, desc, eq, sql } from 'drizzle-orm'
import type { GroupInfo, GroupMember as MemberRow } from '../../src/core/groups/groups.dto'
import { containsKeyword } from '../base/containsKeyword'
import type { Data } from '../base/database'
import type { Group, GroupMember } from '../data/groups'
import { groupMembers, groups, isFounder, waitingApplications } from '../data/groups'
import { findMember, members } from '../data/members'
import { friendships } from '../data/relations'
import { memberLimitOf } from './groupLimits'

/** The public data of a group. */
export function groupInfo(data: Data, group: Group, viewer: number): GroupInfo {
  const { id, uid, name, pic, description, notice, noticedate, tags, province, city, dist, address, position, localjoin_mode, allowjoin, joinaudit, fee, gift_credit1 } = group
  // 0 means no limit, in which case no upgrade is offered below.
  const members_max = memberLimitOf(data, group)
  return {
    id,
    uid,
    name,
    pic,
    description,
    notice,
    noticedate,
    tags,
    members_max,
    upgradevip: members_max > 0 && isFounder(group, viewer),
    province,
    city,
    dist,
    address,
    position,
    localjoin_mode,
    gift_credit1,
    nickname: findMember(data, group.uid)?.nickname ?? '',
    members: data.count(groupMembers, { gid: group.id }),
    allowjoin: Number(allowjoin),
    joinaudit: Number(joinaudit),
    fee: fee / 100,
  }
}

/** The groups that a member is in, in the order of joining. */
export function groupsOf(data: Data, uid: number) {
  // Fetched once for all groups; a group missing from the map has 0 applications waiting.
  const waiting = waitingApplications(data, uid)
  return data.db
    .select({ id: groups.id, pic: groups.pic, name: groups.name, description: groups.description })
    .from(groupMembers)
    .innerJoin(groups, eq(groups.id, groupMembers.gid))
    .where(eq(groupMembers.uid, uid))
    .orderBy(groupMembers.id)
    .all()
    .map(group => ({ ...group, applys: waiting.get(group.id) ?? 0 }))
}

const marks = {
  founder: { title: '群主', extra: 'text-orange', badge: 'bg-orange' },
  manager: { title: '管理员', extra: 'text-blue', badge: 'bg-blue' },
  member: { title: '', extra: '', badge: '' },
}

type Named = Pick<GroupMember, 'uid' | 'manager' | 'notalking'> & { name: string, avatar: string }

/**
 * The founder is tested first, so a founder who also has the manager flag is shown as founder,
 * while ismanager still reports the flag.
 */
export function memberRow({ id: cid, uid: founder }: Group, { uid, name, avatar, manager, notalking }: Named): MemberRow {
  const role = uid === founder ? 'founder' : manager ? 'manager' : 'member'
  return { uid, nickname: name, avatar, status: 1, ismanager: Number(manager), notalking, cid, style: '', ...marks[role] }
}

/** The name that the viewer sees for a member: remark, nickname in the group, or nickname. */
const name = sql<string>`coalesce(nullif(${friendships.remark}, ''), nullif(${groupMembers.nickname}, ''), ${members.nickname})`

/** The members of a group, the founder and the managers first. */
export function membersFor(data: Data, { id, uid: founder }: Group, viewer: number, keyword = '') {
  // Returns the query without running it, so the caller can still page it and has to execute it.
  // The left join keeps members who are no friends of the viewer; an inner join would drop them.
  // The keyword is matched against the name the viewer sees, so someone with a remark isn't found
  // by a nickname that the remark hides. Descending order puts true before false, hence the
  // founder first.
  return data.db
    .select({ uid: groupMembers.uid, manager: groupMembers.manager, notalking: groupMembers.notalking, name, avatar: members.avatar })
    .from(groupMembers)
    .innerJoin(members, eq(members.uid, groupMembers.uid))
    .leftJoin(friendships, and(eq(friendships.uid, viewer), eq(friendships.fuid, groupMembers.uid)))
    .where(and(eq(groupMembers.gid, id), containsKeyword(name, keyword)))
    .orderBy(desc(eq(groupMembers.uid, founder)), desc(groupMembers.manager), groupMembers.id)
}
