/*
 * Maps requests around operators to the functions that do the work, with little logic of its own.
 * Each handler first settles who is calling: signedIn is enough to apply, to see the centre or to
 * exchange points, while work with served members goes through certifiedOperator. The functions
 * behind refuse by throwing, so a success message is reached when nothing was refused.
 */
import { operators } from '../data/operators'
import { applicationOf, applyAsOperator } from '../operators/applications'
import { exchangeInfo, exchangeLuckyBagPoints } from '../operators/exchange'
import { inviteMember } from '../operators/invitations'
import { centreOf, certifiedOperator, hasBeenOperator } from '../operators/profiles'
import { searchMembers } from '../operators/search'
import { billsOf, dismissMember, lookUpMember, servedMembers } from '../operators/servedMembers'
import { claimEarnings, waitingEarnings } from '../rewards/earnings'
import type { Routes } from '../routing'
import { Refusal, signedIn, success, text, whole } from '../routing'

const MAX_SECTION_LENGTH = 1000

/** Routes for operators. Those for their members are in operator/members.ts. */
export const routes: Routes = {
  'operator/precheck': call => success({ data: applicationOf(call.data, signedIn(call).uid) }),

  'operator/apply'(call) {
    applyAsOperator(call, signedIn(call).uid)
    return success('提交成功')
  },

  'operator/center': call => success({ data: centreOf(call.data, signedIn(call).uid) }),

  'operator/updateResume'(call) {
    // The uid comes from the certified caller and not from a parameter, so operators can change
    // just their own resume.
    const { me: { uid } } = certifiedOperator(call)
    // Longer text is cut without a message: of 1200 characters the first 1000 are kept.
    const section = (name: string) => text(call.params[name]).slice(0, MAX_SECTION_LENGTH)
    // The resume is replaced as a whole, so the app has to send all four sections even if one was
    // edited.
    call.data.change(operators, { uid }, { resume: {
      resume_basic: section('resume_basic'),
      resume_experience: section('resume_experience'),
      resume_teaching: section('resume_teaching'),
      resume_philosophy: section('resume_philosophy'),
    } })
    return success('已更新')
  },

  // For this route the app reads `data` next to `message`, for the others within `message`.
  'operator/searchUser'(call) {
    const { me } = certifiedOperator(call)
    return { type: 'success', data: { items: searchMembers(call.data, me.uid, text(call.params.keyword)) } }
  },

  'operator/boundUsers': call => success({ data: servedMembers(call, certifiedOperator(call).me.uid) }),

  'operator/lookupUser'(call) {
    // Called for its refusal alone; the result isn't needed, since the lookup doesn't depend on
    // which operator asks.
    certifiedOperator(call)
    return success({ data: lookUpMember(call.data, whole(call.params.target_uid)) })
  },

  'operator/invite'(call) {
    inviteMember(call.data, certifiedOperator(call).me, whole(call.params.target_uid))
    return success('邀请已发送')
  },

  'operator/unbindUser'(call) {
    dismissMember(call.data, certifiedOperator(call).me.uid, whole(call.params.binding_id), text(call.params.reason))
    return success('已解绑')
  },

  'operator/bill'(call) {
    const { uid } = signedIn(call)
    // Any other role, or none, gives the caller's bills as a member, which need no further check.
    const isOperator = text(call.params.role) === 'operator'
    if (isOperator && !hasBeenOperator(call.data, uid))
      throw new Refusal('仅认证运营师可以查看')
    return success({ data: billsOf(call, uid, isOperator) })
  },

  'operator/fudaiExchangeInfo': call => success({ data: exchangeInfo(call.data, signedIn(call).uid) }),

  'operator/fudaiExchange'(call) {
    exchangeLuckyBagPoints(call)
    return success('兑换成功')
  },

  'operator/checkAdAllowance': call => success({ data: waitingEarnings(call, 'allowance') }),
  'operator/claimAdAllowance': call => claimEarnings(call, 'allowance'),
}
