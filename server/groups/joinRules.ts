import type { GroupJoinFormData } from '../../src/page-group/join/groupJoin.dto'
import { coordinatesOf } from '../base/coordinates'
import type { Group } from '../data/groups'
import { groupApplications, groupExclusions } from '../data/groups'
import type { Member } from '../data/members'
import { type Region, regionAt } from '../map/town'
import { rightsOf } from '../members/memberGroups'
import { createOrder } from '../money/orders'
import type { Call } from '../routing'
import { Refusal, success, text, whole } from '../routing'
import { namedGroup } from './access'
import { isFull, mayJoinMore } from './groupLimits'
import type { Invitation } from './invitations'
import { checkPaidJoin } from './membership'

/** The parts of the region in which member and group have to agree, by `localjoin_mode`. */
const sameParts: Record<number, (keyof Region)[]> = { 1: ['province', 'city'], 2: ['province', 'city', 'district'], 3: ['province'] }

function isFromRegion({ province, city, dist: district, localjoin_mode }: Group, { poslat, poslng }: Call['params']): boolean {
  const place = coordinatesOf(poslat, poslng)
  const here = place && regionAt(place)
  const region = { province, city, district }
  // Parts that the founder has left empty match everywhere.
  return here !== undefined && (sameParts[localjoin_mode] ?? []).every(part => !region[part] || region[part] === here[part])
}

/** Refuses members whom the group doesn't take, whether they apply, pay or join directly. */
export function checkMayJoin({ data, params }: Call, group: Group, uid: number) {
  if (data.find(groupExclusions, { gid: group.id, uid }))
    throw new Refusal('该群不再接受您的加入')
  if (!group.allowjoin)
    throw new Refusal('该群暂不允许加入')
  if (isFull(data, group))
    throw new Refusal('该群人数已满')
  if (group.localjoin_mode && !isFromRegion(group, params))
    throw new Refusal('该群仅限本地区用户加入')
}

/** Refuses members who are in as many groups as their membership level allows. The type of the refusal tells the app whether to ask or to lead to the upgrade at once. */
export function checkJoinLimit({ data, params, method }: Call, me: Member) {
  if (mayJoinMore(data, me))
    return
  const limit = `您的会员等级最多可加入${rightsOf(me).maxjoin}个群组`
  if (whole(params.overjoinconfirm) === 1)
    throw new Refusal(limit, { type: 'redirect', redirect: 'member/vip' })
  if (method === 'POST' && text(params.applyjoin) !== 'true')
    throw new Refusal(`${limit}，是否升级会员？`, { type: 'overlimit' })
  throw new Refusal(limit, { redirect: 'member/vip' })
}

export function joinForm(call: Call, me: Member): GroupJoinFormData {
  checkJoinLimit(call, me)
  const { id, name, fee, localjoin_mode } = namedGroup(call)
  const application = call.data.find(groupApplications, { gid: id, uid: me.uid })
  return {
    title: '申请进群',
    group: { id, name, fee: fee / 100, localjoin_mode },
    // An accepted application is over: the member has left the group since and applies anew.
    applyinfo: application && application.status !== 1 ? application : { id: 0, content: '', status: 0, remark: '' },
  }
}

export function orderMembership({ data }: Call, group: Group, { uid }: Member, invitation: Invitation) {
  const { id: gid, name, pic, fee } = group
  checkPaidJoin(data, group, uid)
  const { tid } = createOrder(data, { uid, kind: 'joingroup', goods: { gid, invitation }, title: `加入群聊：${name}`, cover: pic, cents: fee, redirect: `group/detail?gid=${gid}` })
  return success({ tid, message: '请支付进群费用' })
}
