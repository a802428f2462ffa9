/*
 * Turns a request for a member group into an unpaid order, refusing unknown groups and those
 * without a price before checkUpgrade runs and any order is read or added.
 */
import type { Member } from '../data/members'
import { orders, orderStates } from '../data/orders'
import { checkUpgrade, memberGroups } from '../members/memberGroups'
import type { Call } from '../routing'
import { Refusal, whole } from '../routing'
import { createOrder } from './orders'

export function orderUpgrade({ data, params }: Call, member: Member) {
  const group = memberGroups[whole(params.groupid)]
  if (!group?.price)
    throw new Refusal('该会员组不可购买')
  checkUpgrade(member, group.groupid)
  const { groupid, title, price, credit1LevelUp = 0 } = group
  // A price of 30 becomes 3000 here. Both amounts belong to the search below, so an unpaid order
  // made at another price isn't used again.
  const cents = price * 100
  const points = credit1LevelUp * 100
  // An unpaid order for the same level is used again.
  const waiting = data.rows(orders, { uid: member.uid, kind: 'upgradevip', status: orderStates.unpaid, cents, points })
    .find(({ goods }) => (goods as { groupid: number }).groupid === groupid)
  return waiting ?? createOrder(data, {
    uid: member.uid,
    kind: 'upgradevip',
    goods: { groupid },
    title: `${title} 12个月`,
    cents,
    points,
  })
}
