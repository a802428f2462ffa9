import { findGroupMember } from '../../data/groups'
import { namedGroup } from '../../groups/access'
import { readInvitation } from '../../groups/invitations'
import { checkMayJoin, checkJoinLimit, joinForm, orderMembership } from '../../groups/joinRules'
import { applyToGroup, joinGroup } from '../../groups/membership'
import type { Routes } from '../../routing'
import { isRecord, Refusal, signedIn, success, text } from '../../routing'

const MAX_REASON_LENGTH = 500

export const routes: Routes = {
  'group/join'(call) {
    const me = signedIn(call)
    if (call.method === 'GET')
      return joinForm(call, me)

    const group = namedGroup(call)
    if (findGroupMember(call.data, group.id, me.uid))
      return success('您已是该群成员', { type: 'info' })
    checkMayJoin(call, group, me.uid)
    checkJoinLimit(call, me)
    const invitation = readInvitation(call, group)
    if (group.fee)
      return orderMembership(call, group, me, invitation)

    if (text(call.params.applyjoin) === 'true') {
      const reason = isRecord(call.params.data) ? text(call.params.data.content).slice(0, MAX_REASON_LENGTH) : ''
      applyToGroup(call.data, group, me, reason, invitation)
      return success('申请已提交，请等待审核')
    }
    if (group.joinaudit)
      throw new Refusal('进群需要审核，请先提交申请')
    joinGroup(call.data, group, me, invitation)
    return success('加入成功')
  },
}
