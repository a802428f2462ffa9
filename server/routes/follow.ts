/*
 * Follows and unfollows members, lists both directions of the relation and counts them for the
 * profile. In the follows table uid is the one who follows and fuid the one who is followed, so
 * the same table gives followees and fans depending on which column is matched. The seen flag of a
 * row feeds fans_growth until markFansSeen sets it.
 */
import type { FollowPage } from '../../src/page-member/follow/follow.dto'
import type { AutoFollowPreview } from '../../src/utils/members/autoFollow/autoFollow.dto'
import { balanceOf } from '../data/accounts'
import { findMember } from '../data/members'
import { moments } from '../data/moments'
import { follows } from '../data/relations'
import { FOLLOW_COST, followMany } from '../members/autoFollow'
import { findFollowLabel, labelFollowees } from '../members/followLabels'
import { fansOf, followeesOf, followRows, renameFollowee } from '../members/follows'
import { globalFans } from '../members/globalFans'
import { follow } from '../members/relations'
import { paged } from '../paging'
import type { Call, Routes } from '../routing'
import { idsIn, Refusal, signedIn, success, text, whole } from '../routing'

function namedPeer({ data, params }: Call) {
  const peer = findMember(data, whole(params.fuid))
  if (!peer)
    throw new Refusal('用户不存在')
  return peer
}

/**
 * The text depends on what was asked for, follow_status on what follow returns.
 */
const turn = (call: Call, on: boolean) =>
  success(on ? '关注成功' : '已取消关注', { follow_status: follow(call.data, signedIn(call), namedPeer(call), on) })

/**
 * The query gives only uids. The full rows are then built for the members of one page, not for the
 * entire list.
 */
function listed(call: Call, query: typeof fansOf | typeof followeesOf): FollowPage {
  const me = signedIn(call)
  const { list, page, pagesize } = paged(call, query(call.data, me, text(call.params.keyword)))
  return { list: followRows(call.data, me, list.map(({ uid }) => uid)), page, pagesize }
}

export const routes: Routes = {
  'follow/follow': call => turn(call, true),
  'follow/unfollow': call => turn(call, false),

  'follow/following': call => listed(call, followeesOf),
  'follow/fans': call => listed(call, fansOf),
  'follow/globalFans': call => globalFans(call.data, signedIn(call), text(call.params.sync_mode) === 'delta' ? 'delta' : 'snapshot', text(call.params.sync_token)),

  'follow/setRemark'(call) {
    const remark = text(call.params.remark)
    renameFollowee(call.data, signedIn(call), namedPeer(call), remark)
    return success('已保存', { remark })
  },

  'follow/autoFollowPreview': (call): AutoFollowPreview => success('', { cost_per_user: FOLLOW_COST, balance: Math.floor(balanceOf(call.data, signedIn(call).uid, 'credit1') / 100) }),

  'follow/autoFollow'(call) {
    const member = signedIn(call)
    const label = whole(call.params.label_id)
    // Called only for its check, and before followMany, so that a wrong label stops the request
    // while nobody has been followed yet. Label 0 means none.
    if (label)
      findFollowLabel(call.data, member, label)
    const meta = followMany(call.data, member, idsIn(call.params.uids))
    // Labels only the members that followMany reports as followed, not all that were asked for.
    // Without such a list nobody is labelled.
    if (label)
      labelFollowees(call.data, member, label, meta.followed?.map(({ uid }) => whole(uid)) ?? [])
    return success('关注成功', { meta })
  },

  'follow/counts'(call) {
    const { uid } = signedIn(call)
    // Counted once because the reply carries the number under two names.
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
    // Matches only unseen rows; afterwards fans_growth is 0 until new unseen ones appear.
    call.data.change(follows, { fuid: signedIn(call).uid, seen: false }, { seen: true })
    return success('')
  },
}
