/*
 * Shows a group and its settings, changes single fields, and handles leaving, muting, creating and
 * the data for inviting. Handlers that only show a group to somebody take it from namedGroup,
 * which also serves people outside it, while changes start from ownGroup. Muting belongs to the
 * member's participant in the group conversation, not to the group, so it is read and written
 * through openConversation.
 */
import type { GroupWxappLaunchMeta } from '../../src/core/groups/groups.dto'
import type { GroupDetailReply } from '../../src/page-group/detail/groupDetail.dto'
import type { MyGroupsReply } from '../../src/page-group/mine/ownGroups.dto'
import { groupQrCodeUrl } from '../base/qrCodes'
import { changeParticipant, openConversation } from '../chat/conversations'
import type { Group } from '../data/groups'
import { findGroupMember, groupMembers, isFounder, isManager, waitingApplications } from '../data/groups'
import { namedGroup, ownGroup } from '../groups/access'
import { createGroupOfFriends } from '../groups/createGroup'
import { groupInfo, groupsOf, membersFor } from '../groups/groupInfo'
import { classifyFriends } from '../groups/joining/friends'
import { invitationLink, sendInvitations } from '../groups/joining/invitations'
import { leaveGroup } from '../groups/members'
import { saveGroup, checkedName } from '../groups/settings'
import type { Call, Routes } from '../routing'
import { Refusal, signedIn, success, text, whole } from '../routing'

/** Members on the settings page: three rows of five, less the two buttons at the end. */
const IN_GRID = 13

/** The data with which a phone opens the group as a WeChat mini program. */
const miniProgram = (gid: number, fromuid: number) => ({
  appid: 'wx0000000000000000',
  original_id: 'gh_000000000000',
  launch_path: `pages/group/detail?gid=${gid}&fromuid=${fromuid}`,
})

/**
 * Serves members and outsiders with one shape of reply. For an outsider the membership is
 * undefined: id, status and muted become 0, the nickname is that of the account, and the title is
 * the group's name.
 */
function detail(call: Call): GroupDetailReply {
  const { data } = call
  const me = signedIn(call)
  const { uid } = me
  const group = namedGroup(call)
  const { id, name, pic, description } = group
  const membership = findGroupMember(data, id, uid)
  const url = invitationLink(id, uid)
  // Others may look at a hidden group before they join, but not into it.
  const isOpen = membership !== undefined || !group.ishide
  // If the group is hidden from this viewer, the notice is emptied in a copy and the list of
  // members stays empty, while name, picture and description are still shown. The conversation is
  // opened for members only, as the muted flag is kept there.
  return {
    title: membership ? '群设置' : name,
    group: groupInfo(data, isOpen ? group : { ...group, notice: '', noticedate: 0 }, uid),
    groupmember: {
      id: membership?.id ?? 0,
      uid,
      status: Number(membership !== undefined),
      nickname: membership?.nickname || me.nickname,
      muted: membership ? Number(openConversation(data, me, 'group', id).participant.muted) : 0,
    },
    ismanager: isManager(data, group, uid),
    applys: waitingApplications(data, uid).get(id) ?? 0,
    members: !isOpen ? [] : membersFor(data, group, uid).limit(IN_GRID).all().map(({ uid, name, avatar }) => ({ uid, avatar, nickname: name })),
    qrcode: groupQrCodeUrl(id, uid),
    isreport: !isFounder(group, uid),
    join_gift_tokens: group.fee ? group.gift_credit1 : 0,
    entry: url,
    shareinfo: { title: name, url, cover: pic, desc: description },
  }
}

function changeField(call: Call, group: Group, field: string, value: string) {
  const { uid } = signedIn(call)
  // The nickname is handled before the check for the founder because it lies in the member's own
  // row, which each member may change.
  if (field === 'nickname') {
    call.data.change(groupMembers, { gid: group.id, uid }, { nickname: checkedName(value) })
    return success('保存成功')
  }
  if (!isFounder(group, uid))
    throw new Refusal('只有群主可以修改')
  // The field name comes from the request and becomes a key below. This list keeps other columns,
  // such as fee, from being set this way.
  if (!['name', 'description', 'notice'].includes(field))
    throw new Refusal('参数错误')
  return saveGroup(call, group, { [field]: value })
}

export const routes: Routes = {
  'group/detail'(call) {
    if (call.method === 'GET')
      return detail(call)
    const { saveset, setid, setvalue } = call.params
    // An empty string passes, so a text can be cleared; a missing value does not.
    if (text(saveset) !== 'true' || typeof setvalue !== 'string')
      throw new Refusal('参数错误')
    return changeField(call, ownGroup(call).group, text(setid), setvalue)
  },

  'group/mine': (call): MyGroupsReply => ({ title: '群组', groups: groupsOf(call.data, signedIn(call).uid) }),

  'group/wxaLaunchMeta': (call): GroupWxappLaunchMeta => miniProgram(namedGroup(call).id, whole(call.params.fromuid)),

  'group/set'(call) {
    const { me, group } = ownGroup(call)
    const { exitsubmit, setMuted, muted } = call.params
    // Leaving comes first: if a request carries both exitsubmit and setMuted, the muting is
    // ignored.
    if (text(exitsubmit) === 'true') {
      leaveGroup(call.data, group, me.uid)
      // The group was loaded before leaving, so the founder can still be recognised here. For the
      // founder, leaving is reported as dissolving the group.
      return success(isFounder(group, me.uid) ? '解散成功' : '已退出群聊')
    }
    if (text(setMuted) !== 'true')
      throw new Refusal('参数错误')
    const isMuted = whole(muted) === 1
    changeParticipant(call.data, openConversation(call.data, me, 'group', group.id), { muted: isMuted })
    return success(isMuted ? '已开启免打扰' : '已关闭免打扰')
  },

  'group/createByUids'(call) {
    const { createsubmit, uids, position } = call.params
    if (text(createsubmit) !== 'true' || !Array.isArray(uids))
      throw new Refusal('参数错误')
    const me = signedIn(call)
    const chosen = uids.map(whole)
    // The group has to exist before the friends can be classified, as classifyFriends judges them
    // against it.
    const group = createGroupOfFriends(call.data, me, chosen, text(position))
    const { paid, atLimit } = classifyFriends(call.data, me, group, chosen)
    // Friends in free get no invitation. With two in paid and one in atLimit, three are invited
    // and the reply says 3.
    const invited = [...paid, ...atLimit]
    sendInvitations(call.data, me, group, invited)
    return success(invited.length ? `创建成功，已向${invited.length}位好友发送邀请` : '创建成功', { redirect: `dialog/index?cid=${group.id}&type=group` })
  },

  /** The address of the picture in the group's notice. */
  'group/descriptionImg'(call) {
    // Gives an empty string if the conversation has no group or the group no picture.
    return openConversation(call.data, signedIn(call), 'group', whole(call.params.cid)).group?.description_img ?? ''
  },

  /** The member's QR code for inviting others, and how to open the group as a mini program. */
  'group/wxaSunQrcode'(call) {
    const { uid } = signedIn(call)
    const { id } = namedGroup(call)
    // The member's uid is in the QR code, the scene and the launch path alike, so each way names
    // the same inviter. Group 12 and member 7 give the scene g12f7.
    return { qrcode: groupQrCodeUrl(id, uid), scene: `g${id}f${uid}`, ...miniProgram(id, uid) }
  },
}
