import type { OperatorInvite } from '../../src/core/record'
import type { Routes } from '../routing'
import { kinds } from '../../src/core/chat'
import { answerCard, findCard } from '../chat/messageCards'
import { Refusal, signedIn, success, text, whole } from '../routing'

/** The sample member who looks after others. */
const OPERATOR = 4

export const routes: Routes = {
  /** The member answers an operator's offer. */
  'operator/inviteRespond'(call) {
    const me = signedIn(call)
    const invite_id = whole(call.params.invite_id)
    const card = findCard(call.data, me, kinds.operatorInvite, 'invite_id', invite_id)
    const invite = card?.special?.value as OperatorInvite | undefined
    // Whoever was invited may pass the card on, but not the offer.
    if (!card || invite?.operator_uid !== card.uid)
      throw new Refusal('邀请不存在')
    if (invite.status !== 'pending')
      throw new Refusal('该邀请已处理', { data: { code: 'already_responded' } })
    const isAccepted = text(call.params.action) === 'accept'
    const binding_id = isAccepted ? invite_id : 0
    answerCard(call.data, card, { status: isAccepted ? 'accepted' : 'rejected', binding_id })
    return success('', { data: { binding_id } })
  },

  'operator/peerInfo'(call) {
    signedIn(call)
    const isOperator = whole(call.params.uid) === OPERATOR
    return success({ data: isOperator ? { operator_role: 1, operator_grade: 2, grade_name: '银牌', rating_avg: 4.8, served_count: 126 } : { operator_role: 0 } })
  },

  /** No operator works at this site. */
  'operator/mineState'(call) {
    signedIn(call)
    return success({ data: { has_active_binding: 0, apply_status: 0, show_mine_quick_icons: 1, show_mine_operator_entry: 1, intake_paused: 0 } })
  },
}
