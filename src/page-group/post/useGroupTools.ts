import { core } from '@/core'
import type { GroupSettingsReply } from '@/core/groups/groups.dto'

/** Opens the group's points and courses, which need the paid bundle of tools, and its invitations. */
export function useGroupTools(group: () => GroupSettingsReply['group'] | undefined) {
  /** The id of the group. Undefined, with a toast, for a group that hasn't been created yet. */
  function existingId() {
    const gid = group()?.id
    if (!gid)
      core.toast('请先创建群组')
    return gid
  }

  function openInvitations() {
    const gid = existingId()
    if (gid)
      core.navito('group/invite', { gid, mode: 'admin' })
  }

  async function open(route: string) {
    const gid = existingId()
    if (!gid)
      return
    const { open, reply } = await core.checkGroupMaterialOpen(gid)
    if (open) {
      core.navito(route, { gid })
      return
    }
    if (group()?.uid !== core.userinfo.uid) {
      core.toast('群主暂未开启功能')
      return
    }
    if (reply.status === 2)
      core.toast('群素材库/群积分/群课程已到期')
    if (await core.confirm('请在群聊中使用群工具开通群素材库/群积分/群课程。', '提示'))
      core.navito('dialog/index', { cid: gid, type: 'group' })
  }

  return {
    openInvitations,
    openPointsManage: () => open('group/points_manage'),
    openGroupCourse: () => open('group/course-list'),
  }
}
