import type { ContactExchangeValue } from '../../src/core/messageCards.dto'
import type { Member } from '../data/members'
import type { Call, Routes } from '../routing'
import { kinds } from '../../src/shared/chat'
import { openConversation } from '../chat/conversations'
import { updateCard } from '../chat/messageCards'
import { sendMessage } from '../chat/messages'
import { cardMessage } from '../data/cardMessage'
import { contactPermissions } from '../data/contacts'
import { messages } from '../data/conversations'
import { findMember } from '../data/members'
import { isBlockedEitherWay, findFriendship } from '../data/relations'
import { recordContactChange } from '../members/contacts'
import { Refusal, signedIn, success, text, whole } from '../routing'

const names = { phone: '电话', wechat: '微信' }
type Kind = keyof typeof names

function kindOf({ params }: Call): Kind {
  const kind = text(params.exchange_type)
  if (kind !== 'phone' && kind !== 'wechat')
    throw new Refusal('参数错误')
  return kind
}

const detailOf = ({ mobile, wechat_qrcode }: Member, kind: Kind) => kind === 'phone' ? mobile : wechat_qrcode

function peerOf({ data }: Call, uid: unknown): Member {
  const peer = findMember(data, whole(uid))
  if (!peer)
    throw new Refusal('用户不存在')
  return peer
}

export const routes: Routes = {
  'contact/getContactInfo'(call) {
    const me = signedIn(call)
    const kind = kindOf(call)
    const peer = peerOf(call, call.params.target_uid)
    if (!call.data.find(contactPermissions, { uid: peer.uid, fuid: me.uid, kind }))
      throw new Refusal(`对方尚未同意交换${names[kind]}`)
    return success('', { contact_info: detailOf(peer, kind) })
  },

  'contact/getWechatNo'(call) {
    const me = signedIn(call)
    const peer = peerOf(call, call.params.uid)
    const isAllowed = call.data.find(contactPermissions, { uid: peer.uid, fuid: me.uid, kind: 'wechat' })
    return success('', { data: { wechat_no: isAllowed ? peer.msn : '' } })
  },

  'contact/requestExchange'(call) {
    const { data } = call
    const me = signedIn(call)
    const kind = kindOf(call)
    const peer = peerOf(call, call.params.target_uid)
    if (!findFriendship(data, me.uid, peer.uid) || isBlockedEitherWay(data, me.uid, peer.uid))
      throw new Refusal('暂时无法向对方发送互通请求')
    const value = { exchange_type: kind, message: `请求与您交换${names[kind]}`, requester_uid: me.uid, requester_name: me.nickname, target_name: peer.nickname, status: 'pending' }
    sendMessage(data, openConversation(data, me, 'normal', peer.uid), { highmode: kinds.exchangeRequest, ...cardMessage('contact_exchange_request', value, `[请求交换${names[kind]}]`) })
    return success('互通请求已发送，请等待对方回复')
  },

  'contact/replyExchange'(call) {
    const { data, params } = call
    const me = signedIn(call)
    const requester = peerOf(call, params.requester_uid)
    const place = openConversation(data, me, 'normal', requester.uid)
    const request = data.find(messages, { id: whole(params.message_id), key: place.key, uid: requester.uid, highmode: kinds.exchangeRequest })
    const asked = request?.special?.value as ContactExchangeValue | undefined
    if (!request || asked?.status !== 'pending')
      throw new Refusal('该请求已处理')
    const kind = asked.exchange_type as Kind
    const isAccepted = text(params.action) === 'accept'
    const details = isAccepted && { requester_contact_info: detailOf(requester, kind), receiver_contact_info: detailOf(me, kind) }
    const answer = { action: isAccepted ? 'accept' : 'reject', status: isAccepted ? 'accepted' : 'rejected', ...details }
    if (isAccepted) {
      for (const [uid, fuid] of [[me.uid, requester.uid], [requester.uid, me.uid]] as const) {
        data.db.insert(contactPermissions).values({ uid, fuid, kind }).onConflictDoNothing().run()
        recordContactChange(data, fuid, uid)
      }
    }
    updateCard(data, request, answer)
    const message = `${isAccepted ? '已同意' : '已拒绝'}交换${names[kind]}`
    sendMessage(data, place, { highmode: kinds.exchangeReply, ...cardMessage('contact_exchange_reply', { exchange_type: kind, requester_uid: requester.uid, action: answer.action, message }, `[${message}]`) })
    return success(message, { data: { action: answer.action, exchange_type: kind, contact_info: isAccepted ? detailOf(requester, kind) : '' } })
  },
}
