/*
 * Serves an operator's daily work: listing the members they support, ending a binding, reading
 * bills and looking up a member. Lists are cut into pages by paged, and their totals are counted
 * separately with the same conditions, so a change to one must be made in the other. Amounts are
 * stored in cents and divided by 100 on the way out.
 */
import { and, desc, eq, sum } from 'drizzle-orm'
import type { BillItem, LookupReply, ServedUser } from '../../src/page-operator/operator.dto'
import { bindingStates } from '../../src/shared/operators'
import type { Data } from '../base/database'
import { dayText } from '../base/dates'
import { noTeam, teamsOf, thisMonth } from '../commission/team'
import { isAdvertiser } from '../data/advertising'
import { activeMember, findMember, members } from '../data/members'
import { activeBinding, operatorBills, operatorBindings } from '../data/operators'
import { taskCounts } from '../data/recommendations'
import { isInPool } from '../discovery/cardPool'
import { rightsOf } from '../members/memberGroups'
import { paged } from '../paging'
import type { Call } from '../routing'
import { Refusal } from '../routing'
import { countServedMembers } from './profiles'

const MAX_REASON_LENGTH = 500

/** A page of the members whom an operator supports. */
export function servedMembers(call: Call, operator: number): { items: ServedUser[], total: number } {
  const { data } = call
  // Newest bindings come first. The binding id is unique, which paged needs to keep a row from
  // appearing on two pages.
  const query = data.db.select({ binding: operatorBindings, member: members }).from(operatorBindings).innerJoin(members, eq(members.uid, operatorBindings.uid))
    .where(and(eq(operatorBindings.operator, operator), eq(operatorBindings.status, bindingStates.active))).orderBy(desc(operatorBindings.id))
  const items = paged(call, query).list.map(({ binding, member }): ServedUser => {
    // Summed over operator and member, not over the binding, so earnings from an earlier binding
    // of the same two are included. The sum is null without bills, which becomes 0; 1250 cents
    // become 12.5.
    const received = data.db.select({ cents: sum(operatorBills.cents) }).from(operatorBills).where(and(eq(operatorBills.operator, operator), eq(operatorBills.uid, member.uid))).get()?.cents
    return {
      binding_id: binding.id,
      user_uid: member.uid,
      nickname: member.nickname,
      avatar: member.avatar,
      member_level_title: rightsOf(member).title,
      in_card_pool: isInPool(data, member.uid),
      is_advertiser: isAdvertiser(data, member.uid),
      ...taskCounts(data, member.uid),
      bind_at_text: `${dayText(binding.addtime)} 绑定`,
      fudai_received: Number(received ?? 0) / 100,
    }
  })
  return { items, total: countServedMembers(data, operator) }
}

/** Ends a binding on the operator's side. */
export function dismissMember(data: Data, operator: number, bindingId: number, reason: string) {
  if (!reason)
    throw new Refusal('请填写解绑理由')
  // The conditions are part of the update, so an unknown id, another operator's binding and one
  // that has already ended all change nothing and get the same refusal. A second call therefore
  // can't overwrite the first reason. Reasons over 500 characters are cut, not refused.
  if (!data.change(operatorBindings, { id: bindingId, operator, status: bindingStates.active }, { status: bindingStates.ended, reason: reason.slice(0, MAX_REASON_LENGTH) }))
    throw new Refusal('陪跑关系不存在')
}

/** What an operator has earned, or what a member's operators have earned with them. */
export function billsOf(call: Call, uid: number, isOperator: boolean): { items: BillItem[], total: number } {
  const { data } = call
  // The joined member is the one named in the bill, whichever side asks. For an operator that is
  // the counterparty; for a member it is themselves, so their items carry the operator's uid
  // instead.
  const query = data.db.select({ bill: operatorBills, member: members }).from(operatorBills).innerJoin(members, eq(members.uid, operatorBills.uid))
    .where(eq(isOperator ? operatorBills.operator : operatorBills.uid, uid)).orderBy(desc(operatorBills.id))
  const items = paged(call, query).list.map(({ bill, member }): BillItem => ({
    id: bill.id,
    action: bill.action,
    amount_yuan: bill.cents / 100,
    reward_type: 1,
    status: 1,
    created_at: bill.addtime,
    ...isOperator ? { counterparty_nickname: member.nickname, counterparty_avatar: member.avatar } : { operator_uid: bill.operator },
  }))
  return { items, total: data.count(operatorBills, isOperator ? { operator: uid } : { uid }) }
}

/** The details of a member that operators can look up, including the mobile number. */
export function lookUpMember(data: Data, target: number): LookupReply {
  const member = activeMember(data, target)
  if (!member)
    return { found: false }
  const { uid, nickname, avatar, msn, mobile } = member
  // The referrer and the operator are looked up without the check for an active account that the
  // target has to pass. Either is null in the reply if nobody is found.
  const referrer = findMember(data, member.inviter)
  const binding = activeBinding(data, uid)
  // Without a binding this stays undefined and no lookup is made.
  const operator = binding && findMember(data, binding.operator)
  return {
    found: true,
    user: {
      uid,
      nickname,
      avatar,
      member_level_title: rightsOf(member).title,
      in_card_pool: isInPool(data, uid),
      ...taskCounts(data, uid),
      invite_count: data.count(members, { inviter: uid }),
      team_total: (teamsOf(data, [uid], thisMonth()).get(uid) ?? noTeam).count,
      wechat_no: msn,
      mobile,
    },
    referrer: referrer ? { uid: referrer.uid, nickname: referrer.nickname, avatar: referrer.avatar, member_level_title: rightsOf(referrer).title } : null,
    operator: operator ? { uid: operator.uid, nickname: operator.nickname, avatar: operator.avatar } : null,
  }
}
