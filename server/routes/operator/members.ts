/*
 * Answers members about operators: finding one, binding to one, rating, complaining and leaving.
 * The caller's uid is taken from signedIn and not from the parameters, which name the other side:
 * an operator, an invitation or a binding. Changes are left to the functions under operators,
 * which get the caller along with that id. Reads are put together here from the active binding,
 * the profile and the complaints.
 */
import { desc, eq } from 'drizzle-orm'
import { findMember } from '../../data/members'
import { activeBinding, operatorComplaints } from '../../data/operators'
import { applicationStatus } from '../../operators/applications'
import { bindOperator, boundOperator, leaveOperator } from '../../operators/bindings'
import { complainAboutOperator, rateOperator } from '../../operators/feedback'
import { answerInvitation, recommendOperator } from '../../operators/invitations'
import { findOperator, grades, ratingOf, countServedMembers } from '../../operators/profiles'
import { searchOperators, suggestOperators } from '../../operators/search'
import type { Routes } from '../../routing'
import { Refusal, signedIn, success, text, whole } from '../../routing'

const MAX_COMPLAINTS = 20

/** Routes for members who have an operator or are looking for one. */
export const routes: Routes = {
  'operator/mineState'({ data, member }) {
    // signedIn needs just the member, so handlers that take the call apart can pass this small
    // object instead of the whole call.
    const { uid } = signedIn({ member })
    return success({ data: {
      has_active_binding: activeBinding(data, uid) ? 1 : 0,
      apply_status: applicationStatus(data, uid),
      show_mine_quick_icons: 1,
      show_mine_operator_entry: 1,
      intake_paused: 0,
    } })
  },

  'operator/peerInfo'({ data, member, params }) {
    signedIn({ member })
    const operator = findOperator(data, whole(params.uid))
    // Somebody who is no operator is a normal answer here and not a refusal: operator_role 0 comes
    // back without the other fields.
    if (!operator)
      return success({ data: { operator_role: 0 } })
    const { uid, grade } = operator
    // A grade that isn't in the table leaves grade_name undefined instead of failing.
    return success({ data: { operator_role: 1, operator_grade: grade, grade_name: grades[grade]?.name, rating_avg: ratingOf(data, uid), served_count: countServedMembers(data, uid) } })
  },

  'operator/match': call => success({ data: { items: suggestOperators(call.data, signedIn(call).uid), hide_recommend: false } }),

  'operator/searchOperator'(call) {
    signedIn(call)
    return success({ data: { items: searchOperators(call.data, text(call.params.keyword)) } })
  },

  'operator/bind'(call) {
    bindOperator(call.data, signedIn(call), whole(call.params.operator_uid))
    return success('绑定成功')
  },

  'operator/inviteRespond'(call) {
    // Every action other than "accept" is passed on as false, so a missing or misspelt action
    // doesn't accept the invitation.
    const binding_id = answerInvitation(call.data, signedIn(call), whole(call.params.invite_id), text(call.params.action) === 'accept')
    return success('', { data: { binding_id } })
  },

  // The page that shares cards only reads `data` next to `message`, unlike for the other routes.
  'operator/bound': call => ({ type: 'success', data: boundOperator(call.data, signedIn(call).uid) }),

  'operator/contact'(call) {
    const binding = activeBinding(call.data, signedIn(call).uid)
    // Without an active binding the lookup is skipped and operator stays empty, so a missing
    // binding and a missing operator end in the same refusal below.
    const operator = binding && findMember(call.data, binding.operator)
    if (!operator)
      throw new Refusal('当前陪跑关系不可用')
    // The phone number and the QR code are given out solely through the caller's own active
    // binding; the request can't name an operator.
    return success({ data: { phone: operator.mobile, wechat_qrcode: operator.wechat_qrcode } })
  },

  'operator/recommendOperator'(call) {
    recommendOperator(call.data, signedIn(call), whole(call.params.target_uid))
    return success('已推荐给对方')
  },

  'operator/submitRating'(call) {
    rateOperator(call.data, signedIn(call).uid, whole(call.params.binding_id), whole(call.params.stars))
    return success('评价成功')
  },

  'operator/submitComplaint'(call) {
    complainAboutOperator(call, signedIn(call).uid, whole(call.params.binding_id))
    return success('投诉已提交')
  },

  'operator/complaint'(call) {
    const { uid } = signedIn(call)
    // Filtered by the caller's uid and sorted by falling id, so the newest come first. With 25
    // complaints the oldest 5 are left out, and there is no paging to reach them.
    const own = call.data.db.select().from(operatorComplaints).where(eq(operatorComplaints.uid, uid)).orderBy(desc(operatorComplaints.id)).limit(MAX_COMPLAINTS).all()
    // The columns are picked by name, so a column added to the table later doesn't reach the app
    // by itself. Two are renamed: addtime to created_at and remark to admin_remark.
    return success({ data: { items: own.map(({ id, category, severity, status, note, remark, addtime }) => ({ id, category, severity, status, note, created_at: addtime, admin_remark: remark })) } })
  },

  'operator/unbindOperator'(call) {
    leaveOperator(call.data, signedIn(call), whole(call.params.binding_id))
    return success('已解除陪跑关系')
  },
}
