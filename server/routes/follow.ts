import type { AutoFollowPreview } from '../../src/utils/autoFollow/record'
import type { Call, Routes } from '../routing'
import { balanceOf } from '../data/credit'
import { findMember } from '../data/members'
import { moments } from '../data/moments'
import { follows } from '../data/relations'
import { FOLLOW_COST, followMany } from '../members/autoFollow'
import { follow } from '../members/relations'
import { idsIn, Refusal, signedIn, success, whole } from '../routing'

function turn(call: Call, on: boolean) {
  const peer = findMember(call.data, whole(call.params.fuid))
  if (!peer)
    throw new Refusal('用户不存在')
  return success(on ? '关注成功' : '已取消关注', { follow_status: follow(call.data, signedIn(call), peer, on) })
}

export const routes: Routes = {
  'follow/follow': call => turn(call, true),
  'follow/unfollow': call => turn(call, false),

  'follow/autoFollowPreview': (call): AutoFollowPreview => success('', { cost_per_user: FOLLOW_COST, balance: Math.floor(balanceOf(call.data, signedIn(call).uid, 'credit1') / 100) }),

  'follow/autoFollow'(call) {
    const member = signedIn(call)
    // Labels for those whom one follows are yet to come.
    if (whole(call.params.label_id))
      throw new Refusal('标签不存在')
    return success('关注成功', { meta: followMany(call.data, member, idsIn(call.params.uids)) })
  },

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
