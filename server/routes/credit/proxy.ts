/*
 * Sends a friend a message that asks them to pay an order, returns the same request as a card, and
 * reports whether the order is paid.
 */
import { checkMayPost, openConversation } from '../../chat/conversations'
import { sendMessage } from '../../chat/messages'
import { orderStates } from '../../data/orders'
import { payableOrder } from '../../money/cashier'
import { findOrder } from '../../money/orders'
import { proxyPayCard, proxyPayMessage } from '../../money/proxyPay'
import type { Routes } from '../../routing'
import { Refusal, signedIn, success, text } from '../../routing'
import { findByMobile, MAINLAND_REGCODE } from '../../signIn/mobileNumbers'

/** Members ask friends to pay their orders. */
export const routes: Routes = {
  'credit/proxyInvite'(call) {
    const member = signedIn(call)
    // The number is looked up with the mainland region code only, so friends with foreign numbers
    // are not found.
    const friend = findByMobile(call.data, text(call.params.mobile), MAINLAND_REGCODE)
    if (!friend)
      throw new Refusal('未找到该手机号对应的好友')
    if (friend.uid === member.uid)
      throw new Refusal('不能邀请自己代付')
    const conversation = openConversation(call.data, member, 'normal', friend.uid)
    checkMayPost(call.data, conversation)
    // payableOrder runs while the arguments are evaluated, so nothing is sent if it throws.
    sendMessage(call.data, conversation, proxyPayMessage(call.data, payableOrder(call, member), member))
    return success('已发送')
  },

  'credit/proxyCard'(call) {
    const member = signedIn(call)
    return success(proxyPayCard(call.data, payableOrder(call, member), member))
  },

  'credit/proxyStatus'(call) {
    signedIn(call)
    // An unknown tid gives false, just like an unpaid order.
    return { paid: findOrder(call.data, text(call.params.tid))?.status === orderStates.paid }
  },
}
