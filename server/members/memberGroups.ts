import type { VipGroup } from '../../src/page-member/vip/vip.dto'
import { now } from '../base/dates'
import { TICKETS_FOR_YUAN } from '../data/accounts'
import type { Member } from '../data/members'
import { Refusal } from '../routing'

interface SoldGroup extends VipGroup {
  /** months that one payment lasts */
  months: number
}

const basic = { paytype: 2, credit: 0, makefriend: 1, daily: false, hideadvs: 0, moreInterestsText: '', months: 12 }

/** Membership levels by id, the cheapest first. */
export const memberGroups: Record<number, SoldGroup> = {
  1: { ...basic, groupid: 1, title: '普通会员', price: 0, friends: 500, maxcreate: 3, members: 200, maxjoin: 50, squareLimit: 10, dailyRefreshLimit: 3, dailyMassSendingLimit: 5 },
  2: { ...basic, groupid: 2, title: 'VIP会员', price: 198, credit1LevelUp: 198 * TICKETS_FOR_YUAN, friends: 0, maxcreate: 20, members: 500, maxjoin: 200, squareLimit: 30, hideadvs: 1, dailyRefreshLimit: 20, dailyMassSendingLimit: 10 },
  3: { ...basic, groupid: 3, title: '尊享会员', price: 598, credit1LevelUp: 598 * TICKETS_FOR_YUAN, friends: 0, maxcreate: 100, members: 0, maxjoin: 500, squareLimit: 100, hideadvs: 1, dailyRefreshLimit: 100, dailyMassSendingLimit: 50, moreInterestsText: '专属客服，优先审核动态' },
}

export const memberGroupOf = ({ groupid }: Pick<Member, 'groupid'>) => memberGroups[groupid] ?? memberGroups[1]!

/** Whether a membership has expired; `vipexpire` is 0 for unlimited ones. */
export const hasExpired = ({ vipexpire }: Pick<Member, 'vipexpire'>) => vipexpire > 0 && vipexpire < now()

export const isVip = (member: Pick<Member, 'groupid' | 'vipexpire'>) => member.groupid > 1 && !hasExpired(member)

/** The group whose rights the member has: the basic one after a membership has expired. */
export const rightsOf = (member: Pick<Member, 'groupid' | 'vipexpire'>) => hasExpired(member) ? memberGroups[1]! : memberGroupOf(member)

/** Throws unless the group is a renewal or an upgrade for the member. */
export function checkUpgrade(member: Member, groupid: number) {
  if (memberGroupOf({ groupid }).price < rightsOf(member).price)
    throw new Refusal('该等级低于您当前等级')
  if (member.groupid === groupid && !member.vipexpire)
    throw new Refusal('您的会员长期有效，无需续费')
}

/** The member's fields after paying for a group. A renewal extends the present period, an upgrade starts now. */
export function upgradedTo(member: Member, groupid: number): Pick<Member, 'groupid' | 'vipexpire'> {
  const isRenewal = member.groupid === groupid && member.vipexpire > now()
  const end = new Date((isRenewal ? member.vipexpire : now()) * 1000)
  end.setMonth(end.getMonth() + memberGroupOf({ groupid }).months)
  return { groupid, vipexpire: Math.floor(end.getTime() / 1000) }
}
