/*
 * Lets two friends exchange phone numbers or WeChat codes through cards in their chat. A request
 * is a message whose card is pending; the answer looks that message up, stores permissions in both
 * directions on a yes, updates the card and sends a reply. The stored permissions, not the cards,
 * decide later whether a contact may be read.
 */
import type { ContactExchangeValue } from '../../src/core/messageCards.dto'
import { kinds } from '../../src/shared/chat'
import type { Data } from '../base/database'
import { openConversation } from '../chat/conversations'
import { updateCard } from '../chat/messageCards'
import { sendMessage } from '../chat/messages'
import { cardMessage } from '../data/cardMessage'
import { contactPermissions } from '../data/contacts'
import { messages } from '../data/conversations'
import type { Member } from '../data/members'
import { isBlockedEitherWay, findFriendship } from '../data/relations'
import { Refusal } from '../routing'
import { recordContactChange } from './contacts'

const contactNames = { phone: '电话', wechat: '微信' }
export type ContactKind = keyof typeof contactNames

const detailOf = ({ mobile, wechat_qrcode }: Member, kind: ContactKind) => kind === 'phone' ? mobile : wechat_qrcode

/** Whether the owner has agreed that the reader sees their phone number or WeChat. */
export const mayReadContact = (data: Data, owner: Member, reader: Member, kind: ContactKind) =>
  data.find(contactPermissions, { uid: owner.uid, fuid: reader.uid, kind }) !== undefined

/** The phone number or the address of the WeChat code. */
export function contactOf(data: Data, owner: Member, reader: Member, kind: ContactKind): string {
  if (!mayReadContact(data, owner, reader, kind))
    throw new Refusal(`对方尚未同意交换${contactNames[kind]}`)
  return detailOf(owner, kind)
}

/** Asks a friend in their chat to exchange phone numbers or WeChat codes. */
export function requestExchange(data: Data, me: Member, peer: Member, kind: ContactKind) {
  const name = contactNames[kind]
  // Friendship alone isn't enough: a block by either side also stops the request.
  if (!findFriendship(data, me.uid, peer.uid) || isBlockedEitherWay(data, me.uid, peer.uid))
    throw new Refusal('暂时无法向对方发送互通请求')
  const value = { exchange_type: kind, message: `请求与您交换${name}`, requester_uid: me.uid, requester_name: me.nickname, target_name: peer.nickname, status: 'pending' }
  sendMessage(data, openConversation(data, me, 'normal', peer.uid), { highmode: kinds.exchangeRequest, ...cardMessage('contact_exchange_request', value, `[请求交换${name}]`) })
}

/** Answers a request. After a yes both see each other's contact. */
export function answerExchange(data: Data, me: Member, requester: Member, messageId: number, isAccepted: boolean) {
  const conversation = openConversation(data, me, 'normal', requester.uid)
  // The id alone doesn't suffice: the message must also belong to this conversation, carry the
  // requester's uid and be an exchange request. An id from another chat therefore finds nothing.
  const request = data.find(messages, { id: messageId, key: conversation.key, uid: requester.uid, highmode: kinds.exchangeRequest })
  const asked = request?.special?.value as ContactExchangeValue | undefined
  // The card's status changes below, so a second answer to the same request ends here.
  if (!request || asked?.status !== 'pending')
    throw new Refusal('该请求已处理')
  // Taken from the stored card, so the answer grants the kind that was asked for.
  const kind = asked.exchange_type as ContactKind
  const action = isAccepted ? 'accept' : 'reject'
  // After a no this is false, and spreading false adds no fields, so the rejected card carries
  // neither contact.
  const details = isAccepted && { requester_contact_info: detailOf(requester, kind), receiver_contact_info: detailOf(me, kind) }
  if (isAccepted) {
    // The first uid is the owner of the contact, the second the reader. If member 4 accepts a
    // request of member 1, the pairs are [4, 1] and [1, 4].
    for (const [uid, fuid] of [[me.uid, requester.uid], [requester.uid, me.uid]] as const) {
      // A permission from an earlier exchange may exist already and is left as it is.
      data.db.insert(contactPermissions).values({ uid, fuid, kind }).onConflictDoNothing().run()
      // The order is reversed here: the list that changes is the reader's, in which the owner's
      // row gets a new permission flag.
      recordContactChange(data, fuid, uid)
    }
  }
  updateCard(data, request, { action, status: isAccepted ? 'accepted' : 'rejected', ...details })
  const message = `${isAccepted ? '已同意' : '已拒绝'}交换${contactNames[kind]}`
  sendMessage(data, conversation, { highmode: kinds.exchangeReply, ...cardMessage('contact_exchange_reply', { exchange_type: kind, requester_uid: requester.uid, action, message }, `[${message}]`) })
  return { message, action, exchange_type: kind, contact_info: isAccepted ? detailOf(requester, kind) : '' }
}
