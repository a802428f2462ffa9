import type { Data } from '../base/database'
import { now } from '../base/dates'
import type { Role } from '../data/commissions'
import { commissions, roleApplications } from '../data/commissions'
import type { Member } from '../data/members'
import { findMember, isActive } from '../data/members'
import type { Order } from '../data/orders'
import { takenFor } from '../data/orders'
import { move } from './ledger'

/** percent of the price that was paid; distributors by level */
const rates = { distributor: [10, 5], team: 3, area: 1 }

export const hasRole = (data: Data, uid: number, role: Role) => data.find(roleApplications, { uid, role })?.status === 1

/** The member's inviter, the inviter's inviter, and so on. */
export function* inviters(data: Data, member: Member) {
  const seen = new Set([member.uid])
  for (let at = findMember(data, member.inviter); at && !seen.has(at.uid); at = findMember(data, at.inviter)) {
    seen.add(at.uid)
    yield at
  }
}

/** Whether a member lives in an agent's area: a province (`agent_level` 1), city (2) or district (3). */
function livesIn(member: Pick<Member, 'resideprovince' | 'residecity' | 'residedist'>, { province, city, district, agent_level }: { province: string, city: string, district: string, agent_level: number }): boolean {
  return agent_level > 0 && member.resideprovince === province
    && (agent_level < 2 || member.residecity === city)
    && (agent_level < 3 || member.residedist === district)
}

/** Pays the commissions on an order, within the transaction of its payment. Lucky-bag points earn none. */
export function payCommissions(data: Data, order: Order) {
  const { tid, uid, title } = order
  const taken = takenFor(order)
  const buyer = findMember(data, uid)
  if (!buyer || taken.account === 'network_points')
    return
  const account = taken.account === 'credit1' ? 'credit1' : 'credit3'

  function pay(earner: Member, role: Role, percent: number, level = 0) {
    // Flow tickets can't be split.
    const unit = account === 'credit1' ? 100 : 1
    const share = Math.floor(taken.cents * percent / 100 / unit) * unit
    if (!share || !isActive(earner) || earner.uid === uid)
      return
    move(data, { account, to: earner.uid, cents: share, remark: `推广佣金：${title}`, tid })
    data.add(commissions, { uid: earner.uid, tid, role, level, account, cents: share, addtime: now() })
  }

  const line = [...inviters(data, buyer)]
  rates.distributor.forEach((percent, index) => {
    const earner = line[index]
    if (earner && hasRole(data, earner.uid, 'distributor'))
      pay(earner, 'distributor', percent, index + 1)
  })
  const leader = line.find(({ uid }) => hasRole(data, uid, 'team'))
  if (leader)
    pay(leader, 'team', rates.team)
  for (const { uid, profile } of data.rows(roleApplications, { role: 'area', status: 1 })) {
    const agent = findMember(data, uid)
    if (agent && livesIn(buyer, profile))
      pay(agent, 'area', rates.area)
  }
}
