import type { GroupJoinFormData } from '../../../src/page-group/join/groupJoin.dto'
import type { Group } from '../../data/groups'
import type { Member } from '../../data/members'
import type { Invitation } from '../../groups/invitations'
import type { Call, Routes } from '../../routing'
import { coordinatesOf } from '../../base/coordinates'
import { findGroupMember, groupApplications, groupExclusions } from '../../data/groups'
import { namedGroup } from '../../groups/access'
import { applyToGroup, checkPaidJoin, joinGroup } from '../../groups/membership'
import { readInvitation } from '../../groups/invitations'
import { isFull, mayJoinMore } from '../../groups/groupLimits'
import { type Region, regionAt } from '../../map/town'
import { rightsOf } from '../../members/memberGroups'
import { createOrder } from '../../money/orders'
import { isFields, Refusal, signedIn, success, text, whole } from '../../routing'

const LONGEST_REASON = 500

/** What the member's place and the group's region have in common, by `localjoin_mode`. */
const sameParts: Record<number, (keyof Region)[]> = { 1: ['province', 'city'], 2: ['province', 'city', 'district'], 3: ['province'] }

function isFromRegion({ province, city, dist: district, localjoin_mode }: Group, { poslat, poslng }: Call['params']): boolean {
  const place = coordinatesOf(poslat, poslng)
  const here = place && regionAt(place)
  const region = { province, city, district }
  // The founder may have named no more than the province.
  return here !== undefined && (sameParts[localjoin_mode] ?? []).every(part => !region[part] || region[part] === here[part])
}

/** What stands in the way of everybody, whichever way they come. */
function checkEntry({ data, params }: Call, group: Group, uid: number) {
  if (data.find(groupExclusions, { gid: group.id, uid }))
    throw new Refusal('该群不再接受您的加入')
  if (!group.allowjoin)
    throw new Refusal('该群暂不允许加入')
  if (isFull(data, group))
    throw new Refusal('该群人数已满')
  if (group.localjoin_mode && !isFromRegion(group, params))
    throw new Refusal('该群仅限本地区用户加入')
}

/** Whoever is in as many groups as the membership allows needs a higher one. On the way straight in, the app asks first. */
function checkMembership({ data, params, method }: Call, me: Member) {
  if (mayJoinMore(data, me))
    return
  const limit = `您的会员等级最多可加入${rightsOf(me).maxjoin}个群组`
  if (whole(params.overjoinconfirm) === 1)
    throw new Refusal(limit, { type: 'redirect', redirect: 'member/vip' })
  if (method === 'POST' && text(params.applyjoin) !== 'true')
    throw new Refusal(`${limit}，是否升级会员？`, { type: 'overlimit' })
  throw new Refusal(limit, { redirect: 'member/vip' })
}

function form(call: Call, me: Member): GroupJoinFormData {
  checkMembership(call, me)
  const { id, name, fee, localjoin_mode } = namedGroup(call)
  const application = call.data.find(groupApplications, { gid: id, uid: me.uid })
  return {
    title: '申请进群',
    group: { id, name, fee: fee / 100, localjoin_mode },
    // An application that led into the group says nothing about the next one.
    applyinfo: application && application.status !== 1 ? application : { id: 0, content: '', status: 0, remark: '' },
  }
}

function sellPlace({ data }: Call, group: Group, { uid }: Member, invitation: Invitation) {
  const { id: gid, name, pic, fee } = group
  checkPaidJoin(data, group, uid)
  const { tid } = createOrder(data, { uid, kind: 'joingroup', goods: { gid, invitation }, title: `加入群聊：${name}`, cover: pic, cents: fee, redirect: `group/detail?gid=${gid}` })
  return success({ tid, message: '请支付进群费用' })
}

export const routes: Routes = {
  'group/join'(call) {
    const me = signedIn(call)
    if (call.method === 'GET')
      return form(call, me)

    const group = namedGroup(call)
    if (findGroupMember(call.data, group.id, me.uid))
      return success('您已是该群成员', { type: 'info' })
    checkEntry(call, group, me.uid)
    checkMembership(call, me)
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
