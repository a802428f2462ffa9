/*
 * Lets an operator invite a member, or a member recommend their own operator, by sending a card in
 * a normal conversation. Both ways check the target first and then share one sending step, which
 * stores an invitation row and posts a card with that row's id. An answer runs the other way: from
 * the received card back to the row, then to the binding, and last to the card's status. The
 * status lives on the card, while the row proves who was invited by whom.
 */
import type { OperatorInvite } from '../../src/core/messageCards.dto'
import { kinds } from '../../src/shared/chat'
import type { Data } from '../base/database'
import { now } from '../base/dates'
import { checkMayPost, openConversation } from '../chat/conversations'
import { findReceivedCard, updateCard } from '../chat/messageCards'
import { sendMessage } from '../chat/messages'
import { cardMessage } from '../data/cardMessage'
import type { Member } from '../data/members'
import { activeMember } from '../data/members'
import { activeBinding, operatorInvites } from '../data/operators'
import { isBlockedEitherWay } from '../data/relations'
import { Refusal } from '../routing'
import { bindOperator } from './bindings'
import { profileOf } from './profiles'

/**
 * The block is checked against whoever sends the card, which in a recommendation is the member and
 * not the operator. An inactive target, a blocked one and the sender themselves get the same
 * refusal, so its message doesn't reveal a block.
 */
function checkTarget(data: Data, sender: number, target: number) {
  if (target === sender || !activeMember(data, target) || isBlockedEitherWay(data, sender, target))
    throw new Refusal('用户不存在')
  if (activeBinding(data, target))
    throw new Refusal('对方已有专属运营师')
}

/** Sends a card on which the member can accept the operator. */
function sendInvitation(data: Data, sender: Member, operator: number, target: number) {
  const conversation = openConversation(data, sender, 'normal', target)
  // The result is ignored, so this can stop the invitation only by throwing. It stands before the
  // insert, so that a refusal here leaves no invitation row without a card.
  checkMayPost(data, conversation)
  const profile = profileOf(data, operator)!
  const { id } = data.add(operatorInvites, { operator, uid: target, addtime: now() })
  const value = { invite_id: id, operator_uid: operator, operator_nickname: profile.nickname, operator_grade: profile.grade_name ?? '', status: 'pending' }
  sendMessage(data, conversation, { highmode: kinds.operatorInvite, ...cardMessage('operator_invite', value, '[运营师服务邀请]') })
}

/** An operator offers their support to a member. */
export function inviteMember(data: Data, operator: Member, target: number) {
  checkTarget(data, operator.uid, target)
  sendInvitation(data, operator, operator.uid, target)
}

/** A member recommends their own operator to somebody else. */
export function recommendOperator(data: Data, me: Member, target: number) {
  const binding = activeBinding(data, me.uid)
  if (!binding)
    throw new Refusal('您还没有专属运营师')
  checkTarget(data, me.uid, target)
  // checkTarget compares the target with the sender only, so an operator without a binding of
  // their own would pass it and be sent a card recommending themselves.
  if (target === binding.operator)
    throw new Refusal('不能向运营师推荐自己')
  sendInvitation(data, me, binding.operator, target)
}

/** Returns the id of the new binding; 0 if the member has declined. */
export function answerInvitation(data: Data, me: Member, invite_id: number, isAccepted: boolean): number {
  const card = findReceivedCard(data, me, kinds.operatorInvite, 'invite_id', invite_id)
  const invitation = card?.special?.value as OperatorInvite | undefined
  // The card can be forwarded, but only the invited member may answer it.
  if (!card || !invitation || !data.find(operatorInvites, { id: invite_id, uid: me.uid, operator: invitation.operator_uid }))
    throw new Refusal('邀请不存在')
  if (invitation.status !== 'pending')
    throw new Refusal('该邀请已处理', { data: { code: 'already_responded' } })
  // The binding comes before the card: if it throws, the card is still pending and can be answered
  // again.
  const binding_id = isAccepted ? bindOperator(data, me, invitation.operator_uid) : 0
  updateCard(data, card, { status: isAccepted ? 'accepted' : 'rejected', binding_id })
  return binding_id
}
