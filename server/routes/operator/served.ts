/*
 * Shows operators the members they serve, bills from either side, and what they may know of
 * somebody they look up. The lists are built alike: one condition picks the caller's rows, paged
 * cuts out a page of the joined query, and a second query counts the rows for the total. Amounts
 * are stored in cents and leave here in yuan. Nothing is written by these handlers.
 */
import type { BillItem, LookupReply, ServedUser } from '../../../src/page-operator/operator.dto'
import type { Routes } from '../../routing'
import { isAdvertiser } from '../../data/advertising'
import { and, count, desc, eq, sum } from 'drizzle-orm'
import { bindingStates } from '../../../src/shared/operators'
import { dayText } from '../../base/dates'
import { noTeam, teamsOf, thisMonth } from '../../commission/team'
import { activeMember, findMember, members } from '../../data/members'
import { activeBinding, operatorBills, operatorBindings } from '../../data/operators'
import { taskCounts } from '../../data/recommendations'
import { isInPool } from '../../discovery/cardPool'
import { rightsOf } from '../../members/memberGroups'
import { certifiedOperator, hasBeenOperator } from '../../operators/profiles'
import { paged } from '../../paging'
import { Refusal, signedIn, success, text, whole } from '../../routing'

export const routes: Routes = {
  'operator/boundUsers'(call) {
    const { data } = call
    const { me } = certifiedOperator(call)
    // Used for the page and for the count below. Change it in this one place, or the total no
    // longer fits the list.
    const own = and(eq(operatorBindings.operator, me.uid), eq(operatorBindings.status, bindingStates.active))
    // The inner join brings in the member row that the mapping needs, and the newest bindings come
    // first.
    const query = data.db.select({ binding: operatorBindings, member: members }).from(operatorBindings).innerJoin(members, eq(members.uid, operatorBindings.uid)).where(own).orderBy(desc(operatorBindings.id))
    // The mapping runs more queries for each row, so it is applied to the page that was cut out
    // and not to the full list.
    const items = paged(call, query).list.map(({ binding, member }): ServedUser => {
      // The sum covers the bills between this operator and this member, whatever binding they date
      // from. SQL gives null when there are no bills.
      const received = data.db.select({ cents: sum(operatorBills.cents) }).from(operatorBills).where(and(eq(operatorBills.operator, me.uid), eq(operatorBills.uid, member.uid))).get()?.cents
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
    // The count ignores paging: with 45 active bindings the total is 45 on every page.
    return success({ data: { items, total: data.db.select({ count: count() }).from(operatorBindings).where(own).get()!.count } })
  },

  'operator/bill'(call) {
    const { data, params } = call
    const { uid } = signedIn(call)
    const isOperator = text(params.role) === 'operator'
    if (isOperator && !hasBeenOperator(data, uid))
      throw new Refusal('仅认证运营师可以查看')
    // The role decides which column must hold the caller's uid: operators see the bills of the
    // members they served, members the bills in which they were the one served.
    const own = eq(isOperator ? operatorBills.operator : operatorBills.uid, uid)
    // The joined member is the one served, in both roles. For a member that is the caller, which
    // is why the mapping gives operator_uid instead of a nickname and an avatar in that case.
    const query = data.db.select({ bill: operatorBills, member: members }).from(operatorBills).innerJoin(members, eq(members.uid, operatorBills.uid)).where(own).orderBy(desc(operatorBills.id))
    // A bill of 1250 cents is shown as 12.5 yuan.
    const items = paged(call, query).list.map(({ bill, member }): BillItem => ({
      id: bill.id,
      action: bill.action,
      amount_yuan: bill.cents / 100,
      reward_type: 1,
      status: 1,
      created_at: bill.addtime,
      ...isOperator ? { counterparty_nickname: member.nickname, counterparty_avatar: member.avatar } : { operator_uid: bill.operator },
    }))
    return success({ data: { items, total: data.db.select({ count: count() }).from(operatorBills).where(own).get()!.count } })
  },

  /** What an operator may know of somebody who asks for help: their number, too. */
  'operator/lookupUser'(call) {
    const { data, params } = call
    // Has to come before the lookup, as the reply contains the mobile number of a member who
    // needn't be bound to the caller.
    certifiedOperator(call)
    // Nobody found is answered with found: false and not with a refusal, so the app can tell it
    // from a failed request.
    const member = activeMember(data, whole(params.target_uid))
    if (!member)
      return success({ data: { found: false } satisfies LookupReply })
    // The referrer and the operator may both be missing; each then becomes null in the reply.
    const referrer = findMember(data, member.inviter)
    const binding = activeBinding(data, member.uid)
    const operator = binding && findMember(data, binding.operator)
    const { uid, nickname, avatar, msn, mobile } = member
    // teamsOf returns a map by uid. A member without an entry gets noTeam, so team_total is still
    // a number.
    return success({
      data: {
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
      } satisfies LookupReply,
    })
  },
}
