import type { Call, Routes } from '../routing'
import { findMember } from '../data/members'
import { moments } from '../data/moments'
import { follows } from '../data/relations'
import { follow } from '../members/relations'
import { Refusal, signedIn, success, whole } from '../routing'

function turn(call: Call, on: boolean) {
  const peer = findMember(call.data, whole(call.params.fuid))
  if (!peer)
    throw new Refusal('用户不存在')
  return success(on ? '关注成功' : '已取消关注', { follow_status: follow(call.data, signedIn(call), peer, on) })
}

export const routes: Routes = {
  'follow/follow': call => turn(call, true),
  'follow/unfollow': call => turn(call, false),

  'follow/counts'(call) {
    const { uid } = signedIn(call)
    const fans = call.data.count(follows, { fuid: uid })
    return {
      moments_count: call.data.count(moments, { uid }),
      following_count: call.data.count(follows, { uid }),
      fans_count: fans,
      global_fans_count: fans,
      activity_score: 0,
      behavior_activity_score: 0,
      fans_growth: call.data.count(follows, { fuid: uid, seen: false }),
    }
  },

  'follow/markFansSeen'(call) {
    call.data.change(follows, { fuid: signedIn(call).uid, seen: false }, { seen: true })
    return success('')
  },
}
