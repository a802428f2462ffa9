/*
 * Lets two members see each other's phone number or WeChat code. One member asks through
 * requestExchange, the other answers with a message id and an action, and the two reading routes
 * then return what the exchange allows. The handlers resolve the signed-in member before anything
 * else, and readKind and findPeer turn raw parameters into checked values.
 */
import type { Member } from '../data/members'
import { findMember } from '../data/members'
import { answerExchange, contactOf, mayReadContact, requestExchange, type ContactKind } from '../members/contactExchange'
import type { Call, Routes } from '../routing'
import { Refusal, signedIn, success, text, whole } from '../routing'

function readKind({ params }: Call): ContactKind {
  const kind = text(params.exchange_type)
  if (kind !== 'phone' && kind !== 'wechat')
    throw new Refusal('参数错误')
  return kind
}

function findPeer({ data }: Call, uid: unknown): Member {
  const peer = findMember(data, whole(uid))
  if (!peer)
    throw new Refusal('用户不存在')
  return peer
}

/** Friends exchange phone numbers and WeChat codes. */
export const routes: Routes = {
  'contact/getContactInfo'(call) {
    const me = signedIn(call)
    const kind = readKind(call)
    return success('', { contact_info: contactOf(call.data, findPeer(call, call.params.target_uid), me, kind) })
  },

  'contact/getWechatNo'(call) {
    const me = signedIn(call)
    const peer = findPeer(call, call.params.uid)
    // A member without the right to read the code still gets a successful reply, with a blank in
    // its place.
    return success('', { data: { wechat_no: mayReadContact(call.data, peer, me, 'wechat') ? peer.msn : '' } })
  },

  'contact/requestExchange'(call) {
    const me = signedIn(call)
    const kind = readKind(call)
    requestExchange(call.data, me, findPeer(call, call.params.target_uid), kind)
    return success('互通请求已发送，请等待对方回复')
  },

  'contact/replyExchange'(call) {
    const me = signedIn(call)
    const requester = findPeer(call, call.params.requester_uid)
    // Only the exact word 'accept' accepts; any other action is passed on as false.
    const { message, ...data } = answerExchange(call.data, me, requester, whole(call.params.message_id), text(call.params.action) === 'accept')
    return success(message, { data })
  },
}
