/*
 * Shows a member's card and saves the remark that the signed-in member gives a friend. A GET is
 * open to visitors, while any other call needs a sign-in.
 */
import { friendRequests } from '../../data/relations'
import { namedMember, memberProfile } from '../../members/profile'
import { renameFriend } from '../../members/relations'
import type { Routes } from '../../routing'
import { Refusal, signedIn, success, text } from '../../routing'

const MAX_REMARK_LENGTH = 30

export const routes: Routes = {
  member(call) {
    if (call.method === 'GET') {
      const reply = memberProfile(call)
      // The shown member made the request, so `uid` is theirs and `fuid` is the viewer's.
      if (reply.tofriend.apply && call.member)
        call.data.change(friendRequests, { uid: reply.member.uid, fuid: call.member.uid }, { seen: true })
      return reply
    }
    const me = signedIn(call)
    const remark = text(call.params.remark)
    // An empty remark is refused too, so a remark can be replaced here but not cleared.
    if (text(call.params.setremark) !== 'true' || !remark)
      throw new Refusal('请填写备注信息')
    if (remark.length > MAX_REMARK_LENGTH)
      throw new Refusal(`备注名最多${MAX_REMARK_LENGTH}个字`)
    renameFriend(call.data, me, namedMember(call), remark)
    return success('备注已保存')
  },
}
