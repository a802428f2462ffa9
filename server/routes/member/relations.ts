/*
 * Manages the relation between the signed-in member and the one named in the request: asking,
 * accepting, ignoring, removing and blocking. `member/makefriend` covers several of these steps,
 * so the order of its tests decides which one runs when a request carries more than one flag.
 */
import type { Data } from '../../base/database'
import type { Member } from '../../data/members'
import { findFriendship, findRequest } from '../../data/relations'
import { namedMember } from '../../members/profile'
import { acceptFriend, applyToFriend, refuseRequest, removeFriend, toggleBlock } from '../../members/relations'
import type { Routes } from '../../routing'
import { Refusal, signedIn, success, text } from '../../routing'

const MAX_NOTE_LENGTH = 200
const MAX_REMARK_LENGTH = 30

/** What the page for a friend request shows, with the member's earlier request if there is one. */
function application(data: Data, me: Member, { uid, nickname, avatar }: Member) {
  // `findRequest` takes the sender first and the receiver second; `tofriend` below swaps them to
  // find a request that came from the other member. An empty remark is replaced by the nickname,
  // which is why it uses `||`, while an empty note stays empty.
  const request = findRequest(data, me.uid, uid)
  return {
    title: '申请添加好友',
    member: { uid, nickname, avatar },
    friend: {
      id: request?.id ?? 0,
      apply: Number(request?.state === 'waiting'),
      status: Number(findFriendship(data, me.uid, uid) !== undefined),
      note: request?.note ?? '',
      remark: request?.remark || nickname,
    },
    tofriend: { id: findRequest(data, uid, me.uid)?.id ?? 0 },
  }
}

export const routes: Routes = {
  'member/makefriend'(call) {
    const { data, method, params } = call
    const me = signedIn(call)
    const peer = namedMember(call)
    // Tested before the method, so accepting works with a GET as well.
    if (text(params.confirmfriend) === 'yes') {
      acceptFriend(data, me, peer)
      return success('已添加为好友')
    }
    if (method === 'GET')
      return application(data, me, peer)
    if (text(params.ignoreapply) === 'true') {
      refuseRequest(data, me, peer)
      return success('已忽略', { redirect: 'back' })
    }
    // A call that reaches this point must state that it is an application.
    if (text(params.applyfriend) !== 'true')
      throw new Refusal('参数错误')
    // Long texts are cut, not refused: a note of 250 characters keeps its first 200. A true result
    // means that the two are friends at once, with no request left waiting.
    const isFriend = applyToFriend(data, me, peer, { note: text(params.note).slice(0, MAX_NOTE_LENGTH), remark: text(params.remark).slice(0, MAX_REMARK_LENGTH) })
    return success(isFriend ? '添加成功' : '申请已发送')
  },

  'member/rmfriend'(call) {
    removeFriend(call.data, signedIn(call), namedMember(call))
    return success('已删除好友')
  },

  'member/shielding'(call) {
    // The same call blocks and unblocks, so sending it twice restores the earlier state.
    return success(toggleBlock(call.data, signedIn(call), namedMember(call)) ? '已拉黑' : '已取消拉黑')
  },
}
