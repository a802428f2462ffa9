/*
 * Answers the requests for a group's invitation statistics from the `inviter` stored with each
 * membership. The `type` parameter selects a ranking of inviters or, for any value it doesn't
 * know, the people whom one member has invited. The counts come from current memberships, so a
 * person who has left no longer counts for their inviter.
 */
import { and, count, desc, eq, gt } from 'drizzle-orm'
import { alias } from 'drizzle-orm/sqlite-core'
import type { GroupInviteReply } from '../../../src/page-group/invite/groupInvite.dto'
import { containsKeyword } from '../../base/containsKeyword'
import { dateTimeText } from '../../base/dates'
import { groupMembers, isManager } from '../../data/groups'
import { findMember, members } from '../../data/members'
import { paged } from '../../paging'
import type { Call } from '../../routing'
import { Refusal, text, whole } from '../../routing'
import { ownGroup } from '../access'

const sources = { link: '通过邀请链接加入群聊', scan: '通过扫码加入群聊', friend: '由好友直接拉入群聊' }

const inviters = alias(members, 'inviters')

/** The members who have invited others into the group, the most successful first. */
function inviterRanking(call: Call, gid: number, rows = 20) {
  // The sort uses the same count as the selected column, and the uid breaks ties, so inviters with
  // equal counts keep a fixed order from page to page.
  const keyword = text(call.params.keyword)
  const total = count()
  return paged(call, call.data.db
    .select({ uid: inviters.uid, avatar: inviters.avatar, nickname: inviters.nickname, count: total })
    .from(groupMembers)
    .innerJoin(inviters, eq(inviters.uid, groupMembers.inviter))
    .where(and(eq(groupMembers.gid, gid), containsKeyword(inviters.nickname, keyword)))
    .groupBy(inviters.uid)
    .orderBy(desc(total), inviters.uid), rows)
}

/**
 * The newest memberships come first. An `inviter` of 0 stands for nobody, so without the last
 * condition a uid of 0 would list everybody who joined uninvited.
 */
function invited(call: Call, gid: number, inviter: number) {
  const { list, ...rest } = paged(call, call.data.db
    .select({ avatar: members.avatar, nickname: members.nickname, source: groupMembers.invite_source, jointime: groupMembers.jointime })
    .from(groupMembers)
    .innerJoin(members, eq(members.uid, groupMembers.uid))
    .where(and(eq(groupMembers.gid, gid), eq(groupMembers.inviter, inviter), gt(groupMembers.inviter, 0)))
    .orderBy(desc(groupMembers.id)))
  return { ...rest, list: list.map(({ source, jointime, ...row }) => ({ ...row, invite_source_text: sources[source], jointime: dateTimeText(jointime) })) }
}

export function inviteStatistics(call: Call): GroupInviteReply['data'] {
  const { data, params } = call
  const { me, group } = ownGroup(call)
  const is_manager = isManager(data, group, me.uid)
  const type = text(params.type)
  // Ordinary members may read this list as well, with 200 as its row argument instead of 20. The
  // ranking below gives them an empty list rather than an error.
  if (type === 'nickmap')
    return { is_manager, ...inviterRanking(call, group.id, 200) }
  if (type === 'ranking')
    return is_manager ? { is_manager, ...inviterRanking(call, group.id) } : { is_manager, list: [], has_more: 0 }
  // A `uid` that is missing or 0 selects the caller. Asking for anybody else takes a manager.
  const person = findMember(data, whole(params.uid) || me.uid)
  if (!person || (person.uid !== me.uid && !is_manager))
    throw new Refusal('您无权查看')
  const { uid, avatar, nickname } = person
  // The count covers all the people this member has invited, whereas the list holds one page of
  // them.
  return { is_manager, userInfo: { uid, avatar, nickname }, invite_count: data.count(groupMembers, { gid: group.id, inviter: uid }), ...invited(call, group.id, uid) }
}
