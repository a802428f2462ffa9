/*
 * Follows a batch of members for one charge in flow tickets. The uids are first reduced to members
 * who can be newly followed, then cut to what the balance covers, and the payment is booked once
 * for those actually followed.
 */
import type { FollowedBatch } from '../../src/utils/members/autoFollow/autoFollow.dto'
import type { Data } from '../base/database'
import { balanceOf } from '../data/accounts'
import type { Member } from '../data/members'
import { activeMember } from '../data/members'
import { isBlockedEitherWay, follows } from '../data/relations'
import { move } from '../money/ledger'
import { Refusal } from '../routing'
import { follow } from './relations'

/** flow tickets for each new follow */
export const FOLLOW_COST = 10
const MAX_MEMBERS = 50

/** Follows as many of these members as the tickets allow. Members who are followed already cost nothing. */
export function followMany(data: Data, me: Member, uids: number[]): FollowedBatch {
  // Duplicates go before the cut to 50, so repeats take no places. Members who are already
  // followed do take places, as they are filtered out afterwards.
  const strangers = [...new Set(uids)].slice(0, MAX_MEMBERS).flatMap(uid => activeMember(data, uid) ?? [])
    .filter(({ uid }) => uid !== me.uid && !isBlockedEitherWay(data, me.uid, uid) && !data.find(follows, { uid: me.uid, fuid: uid }))
  // The balance is in hundredths of a ticket: 2550 pays for floor(2550 / 1000) = 2 follows.
  const affordable = Math.floor(balanceOf(data, me.uid, 'credit1') / (FOLLOW_COST * 100))
  if (strangers.length && !affordable)
    throw new Refusal('您的流量券不足')
  const followed = strangers.slice(0, affordable).map(peer => ({ uid: peer.uid, follow_status: follow(data, me, peer, true) }))
  const charged = followed.length * FOLLOW_COST
  if (charged)
    move(data, { account: 'credit1', from: me.uid, cents: charged * 100, remark: `自动关注${followed.length}人` })
  return { success_count: followed.length, charged, followed }
}
