import type { GroupWxappLaunchMeta } from '../../src/core/groupInvitation'
import type { GroupDetail } from '../../src/pages/index/index/conversations/leaveGroup'
import type { Routes } from '../routing'
import { changeSide, enter, leaveGroup } from '../conversations'
import { findGroup, isFounder } from '../data/groups'
import { Refusal, signedIn, success, text, whole } from '../routing'

export const groupRoutes: Routes = {
  'group/detail'(call): GroupDetail {
    signedIn(call)
    const group = findGroup(call.data, whole(call.params.gid))
    if (!group)
      throw new Refusal('群组不存在', { redirect: 'back' })
    return { group: { uid: group.uid } }
  },

  /** The group as a WeChat mini program. */
  'group/wxaLaunchMeta'(call): GroupWxappLaunchMeta {
    const gid = whole(call.params.gid)
    if (!findGroup(call.data, gid))
      throw new Refusal('群组不存在')
    return { appid: 'wx0000000000000000', original_id: 'gh_000000000000', launch_path: `pages/group/detail?gid=${gid}&fromuid=${whole(call.params.fromuid)}` }
  },

  'group/set'(call) {
    const place = enter(call.data, signedIn(call), 'group', whole(call.params.gid))
    if (place.type !== 'group')
      throw new Refusal('群组不存在')
    const { exitsubmit, setMuted, muted } = call.params
    if (text(exitsubmit) === 'true') {
      leaveGroup(call.data, place)
      return success(isFounder(place.group, place.me.uid) ? '解散成功' : '已退出群聊')
    }
    if (text(setMuted) !== 'true')
      throw new Refusal('参数错误')
    const isMuted = whole(muted) === 1
    changeSide(call.data, place, { muted: isMuted })
    return success(isMuted ? '已开启免打扰' : '已关闭免打扰')
  },
}
