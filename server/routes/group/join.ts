import type { GroupJoinFormData } from '../../../src/page-group/join/record'
import type { Group } from '../../data/groups'
import type { Member } from '../../data/members'
import type { Invitation } from '../../groups/invitations'
import type { Call, Routes } from '../../routing'
import { distance, placeOf } from '../../base/distance'
import { findGroupMember, groupApplications, groupExclusions } from '../../data/groups'
import { namedGroup } from '../../groups/access'
import { applyToGroup, checkPlace, isFull, joinGroup } from '../../groups/entry'
import { readInvitation } from '../../groups/invitations'
import { createOrder } from '../../money/orders'
import { isFields, Refusal, signedIn, success, text } from '../../routing'

const LONGEST_REASON = 500

/** How far from its place, in km, the members of a group may be. A map service would tell the region itself. */
const reach: Record<number, number> = { 1: 60, 2: 20, 3: 300 }

function isNear({ position, localjoin_mode }: Group, { poslat, poslng }: Call['params']): boolean {
  const here = placeOf(poslat, poslng)
  const [lat, lng] = position.split(',')
  const place = placeOf(lat, lng)
  return here !== undefined && place !== undefined && distance(place, here) <= (reach[localjoin_mode] ?? 0)
}

/** What stands in the way of everybody, whichever way they come. */
function checkEntry({ data, params }: Call, group: Group, uid: number) {
  if (data.find(groupExclusions, { gid: group.id, uid }))
    throw new Refusal('该群不再接受您的加入')
  if (!group.allowjoin)
    throw new Refusal('该群暂不允许加入')
  if (isFull(data, group))
    throw new Refusal('该群人数已满')
  if (group.localjoin_mode && group.position && !isNear(group, params))
    throw new Refusal('该群仅限同城用户加入')
}

function form(call: Call): GroupJoinFormData {
  const { id, name, fee, localjoin_mode } = namedGroup(call)
  const application = call.data.find(groupApplications, { gid: id, uid: signedIn(call).uid })
  return {
    title: '申请进群',
    group: { id, name, fee: fee / 100, localjoin_mode },
    // An application that led into the group says nothing about the next one.
    applyinfo: application && application.status !== 1 ? application : { id: 0, content: '', status: 0, remark: '' },
  }
}

function sellPlace({ data }: Call, group: Group, { uid }: Member, invitation: Invitation) {
  const { id: gid, name, pic, fee } = group
  checkPlace(data, group, uid)
  const { tid } = createOrder(data, { uid, kind: 'joingroup', goods: { gid, invitation }, title: `加入群聊：${name}`, cover: pic, cents: fee, redirect: `group/detail?gid=${gid}` })
  return success({ tid, message: '请支付进群费用' })
}

export const routes: Routes = {
  'group/join'(call) {
    const me = signedIn(call)
    if (call.method === 'GET')
      return form(call)

    const group = namedGroup(call)
    if (findGroupMember(call.data, group.id, me.uid))
      return success('您已是该群成员', { type: 'info' })
    checkEntry(call, group, me.uid)
    const invitation = readInvitation(call, group)
    if (group.fee)
      return sellPlace(call, group, me, invitation)

    if (text(call.params.applyjoin) === 'true') {
      const reason = isFields(call.params.data) ? text(call.params.data.content).slice(0, LONGEST_REASON) : ''
      applyToGroup(call.data, group, me, reason, invitation)
      return success('申请已提交，请等待审核')
    }
    if (group.joinaudit)
      throw new Refusal('进群需要审核，请先提交申请')
    joinGroup(call.data, group, me, invitation)
    return success('加入成功')
  },
}
