import type { Data } from '../data'
import type { Group, GroupMember } from '../data/groups'
import type { Member } from '../data/members'
import type { Call, Routes } from '../routing'
import { enter, leaveGroup } from '../conversations'
import { groupKey } from '../data/conversations'
import { findGroup, findGroupMember, isFounder, isManager } from '../data/groups'
import { findMember } from '../data/members'
import { nameFor } from '../messages'
import { Refusal, signedIn, success, text, whole } from '../routing'

const MEMBERS_SHOWN = 20

function groupOf(call: Call): Group {
  const group = findGroup(call.data, whole(call.params.gid))
  if (!group)
    throw new Refusal('群组不存在', { redirect: 'back' })
  return group
}

function ownPlace(call: Call) {
  const place = enter(call.data, signedIn(call), 'group', whole(call.params.gid))
  if (place.type !== 'group')
    throw new Refusal('群组不存在')
  return place
}

function memberRow(data: Data, viewer: Member, group: Group, { uid, manager, notalking }: GroupMember) {
  const member = findMember(data, uid)
  return {
    uid,
    nickname: member ? nameFor(data, viewer, member, group) : '',
    avatar: member?.avatar ?? '',
    status: 1,
    ismanager: Number(manager),
    notalking,
  }
}

export const groupRoutes: Routes = {
  'group.detail': (call) => {
    const viewer = signedIn(call)
    const { data } = call
    const group = groupOf(call)
    const own = findGroupMember(group, viewer.uid)
    return {
      title: '群设置',
      group: {
        id: group.id,
        uid: group.uid,
        nickname: findMember(data, group.uid)?.nickname ?? '',
        name: group.name,
        pic: group.pic,
        members: group.members.length,
        description: group.description,
        notice: own ? group.notice : '',
        noticedate: group.noticedate,
        tags: group.tags,
      },
      groupmember: {
        uid: viewer.uid,
        status: Number(Boolean(own)),
        nickname: own?.nickname ?? '',
        muted: Number(data.conversations[groupKey(group.id)]?.sides[viewer.uid]?.muted ?? false),
      },
      ismanager: isManager(group, viewer.uid),
      applys: 0,
      members: group.members.slice(0, MEMBERS_SHOWN).map(member => memberRow(data, viewer, group, member)),
      isreport: false,
    }
  },

  'group.members': (call) => {
    if (call.method === 'POST')
      throw new Refusal('该功能暂未开放')
    const { me, group } = ownPlace(call)
    const { data } = call
    const isfounder = isFounder(group, me.uid)
    if (text(call.params.op) === 'memberinfo') {
      const member = findGroupMember(group, whole(call.params.uid))
      return member ? { isfounder: Number(isfounder), member: memberRow(data, me, group, member) } : { isfounder: Number(isfounder), not_member: 1 }
    }
    return {
      title: '群成员',
      groupname: group.name,
      group: { id: group.id, uid: group.uid, ismanager: isManager(group, me.uid), isfounder },
      members: group.members.map(member => memberRow(data, me, group, member)),
      newapplys: [],
      total: group.members.length,
      has_more: 0,
    }
  },

  'group.set': (call) => {
    const place = ownPlace(call)
    const { exitsubmit, setMuted, muted } = call.params
    if (text(exitsubmit) === 'true') {
      const isOver = isFounder(place.group, place.me.uid)
      leaveGroup(call.data, place)
      return success(isOver ? '解散成功' : '已退出群聊')
    }
    if (text(setMuted) !== 'true')
      throw new Refusal('参数错误')
    place.side.muted = whole(muted) === 1
    return success(place.side.muted ? '已开启免打扰' : '已关闭免打扰')
  },
}
