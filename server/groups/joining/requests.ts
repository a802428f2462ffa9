import type { GroupJoinFormData } from '../../../src/page-group/join/groupJoin.dto'
import type { Group } from '../../data/groups'
import { findGroupMember, groupApplications } from '../../data/groups'
import type { Member } from '../../data/members'
import { createOrder } from '../../money/orders'
import type { Call } from '../../routing'
import { isRecord, Refusal, success, text } from '../../routing'
import { namedGroup } from '../access'
import { applyToGroup } from './applications'
import type { Invitation } from './invitations'
import { readInvitation } from './invitations'
import { joinGroup } from './joinGroup'
import { checkJoinLimit, checkMayJoin, checkPaidJoin } from './rules'

const MAX_REASON_LENGTH = 500

/** The data of the page on which a member applies to join. */
export function joinForm(call: Call, me: Member): GroupJoinFormData {
  checkJoinLimit(call, me)
  const { id, name, fee, localjoin_mode } = namedGroup(call)
  const application = call.data.find(groupApplications, { gid: id, uid: me.uid })
  return {
    title: '申请进群',
    group: { id, name, fee: fee / 100, localjoin_mode },
    // A member whose application was accepted has left the group since, so the form starts empty.
    applyinfo: application && application.status !== 1 ? application : { id: 0, content: '', status: 0, remark: '' },
  }
}

/** Creates the order for the joining fee. The member joins once it is paid. */
function orderMembership({ data }: Call, group: Group, { uid }: Member, invitation: Invitation) {
  const { id: gid, name, pic, fee } = group
  checkPaidJoin(data, group, uid)
  const { tid } = createOrder(data, { uid, kind: 'joingroup', goods: { gid, invitation }, title: `加入群聊：${name}`, cover: pic, cents: fee, redirect: `group/detail?gid=${gid}` })
  return success({ tid, message: '请支付进群费用' })
}

/** Handles a request to join: the member joins directly, pays first, or applies, as the group requires. */
export function requestToJoin(call: Call, me: Member) {
  const { data, params } = call
  const group = namedGroup(call)
  if (findGroupMember(data, group.id, me.uid))
    return success('您已是该群成员', { type: 'info' })
  checkMayJoin(call, group, me.uid)
  checkJoinLimit(call, me)
  const invitation = readInvitation(call, group)
  if (group.fee)
    return orderMembership(call, group, me, invitation)
  if (text(params.applyjoin) === 'true') {
    const reason = isRecord(params.data) ? text(params.data.content).slice(0, MAX_REASON_LENGTH) : ''
    applyToGroup(data, group, me, reason, invitation)
    return success('申请已提交，请等待审核')
  }
  if (group.joinaudit)
    throw new Refusal('进群需要审核，请先提交申请')
  joinGroup(data, group, me, invitation)
  return success('加入成功')
}
