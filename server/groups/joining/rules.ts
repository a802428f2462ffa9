import { coordinatesOf } from '../../base/coordinates'
import type { Data } from '../../base/database'
import { balanceOf } from '../../data/accounts'
import type { Group } from '../../data/groups'
import { groupExclusions } from '../../data/groups'
import type { Member } from '../../data/members'
import { activeMember, findMember } from '../../data/members'
import { mayLieIn } from '../../map/town'
import { rightsOf } from '../../members/memberGroups'
import { isTeenager } from '../../members/teenagerMode'
import type { Call } from '../../routing'
import { Refusal, text, whole } from '../../routing'
import { isFull, mayJoinMore } from '../groupLimits'

/** Values of `localjoin_mode`; 1 asks for the same city. */
const SAME_DISTRICT = 2
const SAME_PROVINCE = 3

function isFromRegion({ province, city, dist, localjoin_mode: mode }: Group, { poslat, poslng }: Call['params']): boolean {
  const place = coordinatesOf(poslat, poslng)
  return place !== undefined && mayLieIn(place, { province, city: mode === SAME_PROVINCE ? '' : city, district: mode === SAME_DISTRICT ? dist : '' })
}

/** Throws if the group doesn't accept the member. Applies to every way of joining: with an application, a payment or neither. */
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

/**
 * Throws if the member is in as many groups as their membership level allows. By the type of the refusal, the app either
 * asks whether to upgrade or opens the upgrade page directly.
 */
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

/** Throws if a member can't join a paid group. Checked when the order is created, and again when it has been paid. */
export function checkPaidJoin(data: Data, group: Group, uid: number) {
  if (data.find(groupExclusions, { gid: group.id, uid }))
    throw new Refusal('该群不再接受您的加入')
  if (isFull(data, group))
    throw new Refusal('该群人数已满')
  if (!activeMember(data, group.uid) || isTeenager(data, group.uid))
    throw new Refusal('该群暂停付费加入')
  const member = findMember(data, uid)
  if (member && !mayJoinMore(data, member))
    throw new Refusal('您加入的群组已达上限')
  if (balanceOf(data, group.uid, 'credit1') < group.gift_credit1 * 100)
    throw new Refusal('群主的流量券不足，暂时无法加入')
}
