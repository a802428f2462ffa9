import type { OperatorInvite } from '../../src/core/messageCards.dto'
import type { ApplicationState, FoundUser } from '../../src/page-operator/operator.dto'
import type { Routes } from '../routing'
import { desc, eq, ne, sql } from 'drizzle-orm'
import { kinds } from '../../src/shared/chat'
import { applyStates, bindingStates, mayApply } from '../../src/shared/operators'
import { dayText, now } from '../base/dates'
import { containsKeyword } from '../base/containsKeyword'
import { checkMayPost, openConversation } from '../chat/conversations'
import { findReceivedCard, updateCard } from '../chat/messageCards'
import { sendMessage } from '../chat/messages'
import { cardMessage } from '../data/cardMessage'
import { activeMember, findMember, members, whereActive } from '../data/members'
import { activeBinding, latestBinding, operatorBindings, operatorComplaints, operatorInvites, operatorRatings, operators } from '../data/operators'
import { isBlockedEitherWay } from '../data/relations'
import { uploads } from '../data/uploads'
import { isRealNameVerified } from '../members/identities'
import { rightsOf } from '../members/memberGroups'
import { bindOperator, boundOperator, leaveOperator } from '../operators/bindings'
import { exchangeInfo, exchangePoints } from '../operators/exchange'
import { centreOf, certifiedOperator, findOperator, grades, isFull, profileOf, ratingOf, servedBy } from '../operators/profiles'
import { claimEarnings, waitingEarnings } from '../rewards/earnings'
import { Refusal, signedIn, success, text, whole, type Call } from '../routing'

const LONGEST_NOTE = 500
const LONGEST_SECTION = 1000
const MOST_COMPLAINTS = 3
const DAY = 86_400

/** This family's payload lies within `message`. */
const payload = <Data extends object>(data: Data) => success({ data })

const month = () => dayText().slice(0, 7)

/** Asks a member in a chat to let an operator look after them. */
function invite({ data }: Call, sender: number, operator: number, target: number) {
  const me = findMember(data, sender)!
  const place = openConversation(data, me, 'normal', target)
  checkMayPost(data, place)
  const profile = profileOf(data, operator)!
  const { id } = data.add(operatorInvites, { operator, uid: target, addtime: now() })
  const value = { invite_id: id, operator_uid: operator, operator_nickname: profile.nickname, operator_grade: profile.grade_name ?? '', status: 'pending' }
  sendMessage(data, place, { highmode: kinds.operatorInvite, ...cardMessage('operator_invite', value, '[运营师服务邀请]') })
}

function checkTarget({ data }: Call, sender: number, target: number) {
  if (target === sender || !activeMember(data, target) || isBlockedEitherWay(data, sender, target))
    throw new Refusal('用户不存在')
  if (activeBinding(data, target))
    throw new Refusal('对方已有专属运营师')
}

/** The binding that a rating or a complaint is about: the member's own. */
function ownBinding({ data, params }: Call, uid: number) {
  const binding = data.find(operatorBindings, { id: whole(params.binding_id), uid })
  if (!binding || binding.id !== latestBinding(data, uid)?.id)
    throw new Refusal('当前陪跑关系不可用')
  return binding
}

export const routes: Routes = {
  'operator/checkAdAllowance': call => payload(waitingEarnings(call, 'allowance')),
  'operator/claimAdAllowance': call => claimEarnings(call, 'allowance'),

  /** The member answers an operator's offer. */
  'operator/inviteRespond'(call) {
    const { data, params } = call
    const me = signedIn(call)
    const invite_id = whole(params.invite_id)
    const card = findReceivedCard(data, me, kinds.operatorInvite, 'invite_id', invite_id)
    const offer = card?.special?.value as OperatorInvite | undefined
    // Whoever was invited may pass the card on, but not the offer.
    if (!card || !offer || !data.find(operatorInvites, { id: invite_id, uid: me.uid, operator: offer.operator_uid }))
      throw new Refusal('邀请不存在')
    if (offer.status !== 'pending')
      throw new Refusal('该邀请已处理', { data: { code: 'already_responded' } })
    const isAccepted = text(params.action) === 'accept'
    const binding_id = isAccepted ? bindOperator(data, me, offer.operator_uid) : 0
    updateCard(data, card, { status: isAccepted ? 'accepted' : 'rejected', binding_id })
    return success('', { data: { binding_id } })
  },

  'operator/peerInfo'(call) {
    signedIn(call)
    const operator = findOperator(call.data, whole(call.params.uid))
    if (!operator)
      return payload({ operator_role: 0 })
    const { uid, grade } = operator
    return payload({ operator_role: 1, operator_grade: grade, grade_name: grades[grade]?.name, rating_avg: ratingOf(call.data, uid), served_count: servedBy(call.data, uid) })
  },

  'operator/mineState'(call) {
    const { uid } = signedIn(call)
    return payload({
      has_active_binding: activeBinding(call.data, uid) ? 1 : 0,
      apply_status: call.data.find(operators, { uid })?.status ?? applyStates.none,
      show_mine_quick_icons: 1,
      show_mine_operator_entry: 1,
      intake_paused: 0,
    })
  },

  /** The card-share page reads it beside `message`, all others take it there, too. */
  'operator/bound': call => ({ type: 'success', data: boundOperator(call.data, signedIn(call).uid) }),

  'operator/contact'(call) {
    const binding = activeBinding(call.data, signedIn(call).uid)
    const operator = binding && findMember(call.data, binding.operator)
    if (!operator)
      throw new Refusal('当前陪跑关系不可用')
    return payload({ phone: operator.mobile, wechat_qrcode: operator.wechat_qrcode })
  },

  'operator/unbindOperator'(call) {
    leaveOperator(call.data, signedIn(call), whole(call.params.binding_id))
    return success('已解除陪跑关系')
  },

  'operator/match'(call) {
    const { data } = call
    const { uid } = signedIn(call)
    const binding = activeBinding(data, uid)
    if (binding)
      throw new Refusal('您已有专属运营师', { data: { code: 'already_bound', current_operator_uid: binding.operator } })
    const found = data.rows(operators, { status: applyStates.certified })
      .filter(operator => operator.uid !== uid && findOperator(data, operator.uid) && !isFull(data, operator.uid) && !isBlockedEitherWay(data, uid, operator.uid))
      .map(operator => profileOf(data, operator.uid)!)
      .sort((one, other) => (other.rating_avg ?? 0) - (one.rating_avg ?? 0))
    return payload({ items: found.slice(0, 5), hide_recommend: false })
  },

  'operator/searchOperator'(call) {
    const { data } = call
    signedIn(call)
    const keyword = text(call.params.keyword)
    const found = data.db.select({ uid: operators.uid }).from(operators).innerJoin(members, eq(members.uid, operators.uid))
      .where(sql`${eq(operators.status, applyStates.certified)} AND ${whereActive} AND (${containsKeyword(members.nickname, keyword)} OR lower(${members.userid}) = ${keyword.toLowerCase()} OR ${members.uid} = ${whole(keyword)})`)
      .limit(20).all()
    return payload({ items: keyword ? found.map(({ uid }) => profileOf(data, uid)) : [] })
  },

  'operator/bind'(call) {
    bindOperator(call.data, signedIn(call), whole(call.params.operator_uid))
    return success('绑定成功')
  },

  'operator/precheck'(call) {
    const { uid } = signedIn(call)
    const application = call.data.find(operators, { uid })
    const current_status = application?.status ?? applyStates.none
    const realname_passed = isRealNameVerified(call.data, uid)
    return payload<ApplicationState>({
      realname_passed,
      current_status,
      can_apply: realname_passed && mayApply(current_status),
      reject_reason: application?.reason ?? '',
      exam_notice: '提交后会有一次线上沟通，请保持联系方式畅通。',
    })
  },

  'operator/apply'(call) {
    const { data, params } = call
    const { uid } = signedIn(call)
    const [intro, contact, real_name] = [text(params.intro), text(params.contact), text(params.real_name)]
    const status = data.find(operators, { uid })?.status ?? applyStates.none
    if (!isRealNameVerified(data, uid))
      throw new Refusal('请先完成实名认证后再申请运营师')
    if (!mayApply(status))
      throw new Refusal('您已提交过申请')
    if (!intro || !contact || !real_name || intro.length > LONGEST_NOTE || contact.length > 64 || real_name.length > 32)
      throw new Refusal('请完善申请资料')
    data.remove(operators, { uid })
    data.add(operators, { uid, status: applyStates.waiting, intro, contact, real_name, addtime: now() })
    return success('提交成功')
  },

  'operator/complaint'(call) {
    const { uid } = signedIn(call)
    const found = call.data.db.select().from(operatorComplaints).where(eq(operatorComplaints.uid, uid)).orderBy(desc(operatorComplaints.id)).limit(20).all()
    return payload({ items: found.map(({ id, category, severity, status, note, remark, addtime }) => ({ id, category, severity, status, note, created_at: addtime, admin_remark: remark })) })
  },

  'operator/submitRating'(call) {
    const { uid } = signedIn(call)
    const { operator } = ownBinding(call, uid)
    const stars = whole(call.params.stars)
    if (stars < 1 || stars > 5)
      throw new Refusal('请为运营师打分（1-5 星）')
    if (call.data.find(operatorRatings, { uid, operator, month: month() }))
      throw new Refusal('本月已评价')
    call.data.add(operatorRatings, { uid, operator, month: month(), stars })
    return success('评价成功')
  },

  'operator/submitComplaint'(call) {
    const { data, params } = call
    const { uid } = signedIn(call)
    const { operator } = ownBinding(call, uid)
    const [category, severity, note] = [text(params.category), text(params.severity), text(params.note)]
    // The phone sends the addresses of its uploads.
    const images = Array.isArray(params.images) ? params.images.map(address => text(address).split('/').at(-1)!) : []
    if (!['attitude', 'response', 'quality', 'other'].includes(category) || !['minor', 'major', 'critical'].includes(severity))
      throw new Refusal('请选择投诉类别')
    if (note.length < 5 || note.length > LONGEST_NOTE)
      throw new Refusal('请填写投诉详情（至少 5 个字）')
    if (images.length > 9 || images.some(path => !data.find(uploads, { path, uid })))
      throw new Refusal('图片无效，请重新上传')
    const recent = data.rows(operatorComplaints, { uid, operator }).filter(({ addtime }) => addtime > now() - DAY)
    if (recent.length >= MOST_COMPLAINTS)
      throw new Refusal('投诉过于频繁，请明天再试')
    data.add(operatorComplaints, { uid, operator, category, severity, note, images, addtime: now() })
    return success('投诉已提交')
  },

  'operator/center': call => payload(centreOf(call.data, signedIn(call).uid)),

  'operator/updateResume'(call) {
    const { me: { uid } } = certifiedOperator(call)
    const [resume_basic, resume_experience, resume_teaching, resume_philosophy] = ['resume_basic', 'resume_experience', 'resume_teaching', 'resume_philosophy']
      .map(key => text(call.params[key]).slice(0, LONGEST_SECTION)) as [string, string, string, string]
    call.data.change(operators, { uid }, { resume: { resume_basic, resume_experience, resume_teaching, resume_philosophy } })
    return success('已更新')
  },

  'operator/invite'(call) {
    const { me } = certifiedOperator(call)
    const target = whole(call.params.target_uid)
    checkTarget(call, me.uid, target)
    invite(call, me.uid, me.uid, target)
    return success('邀请已发送')
  },

  /** The member's own operator, to somebody they chat with. */
  'operator/recommendOperator'(call) {
    const me = signedIn(call)
    const target = whole(call.params.target_uid)
    const binding = activeBinding(call.data, me.uid)
    if (!binding)
      throw new Refusal('您还没有专属运营师')
    checkTarget(call, me.uid, target)
    if (target === binding.operator)
      throw new Refusal('不能向运营师推荐自己')
    invite(call, me.uid, binding.operator, target)
    return success('已推荐给对方')
  },

  'operator/fudaiExchangeInfo': call => payload(exchangeInfo(call.data, signedIn(call).uid)),

  'operator/fudaiExchange'(call) {
    exchangePoints(call)
    return success('兑换成功')
  },

  /** Its list lies beside `message`. */
  'operator/searchUser'(call) {
    const { data } = call
    const { me } = certifiedOperator(call)
    const keyword = text(call.params.keyword)
    const found = keyword
      ? data.db.select().from(members).where(sql`${ne(members.uid, me.uid)} AND ${whereActive} AND (${containsKeyword(members.nickname, keyword)} OR lower(${members.userid}) = ${keyword.toLowerCase()})`).limit(20).all()
      : []
    return {
      type: 'success',
      data: { items: found.map((member): FoundUser => ({ uid: member.uid, nickname: member.nickname, avatar: member.avatar, member_level_title: rightsOf(member).title, velmora_id: member.userid })) },
    }
  },

  'operator/unbindUser'(call) {
    const { data, params } = call
    const { me } = certifiedOperator(call)
    const reason = text(params.reason)
    if (!reason)
      throw new Refusal('请填写解绑理由')
    if (!data.change(operatorBindings, { id: whole(params.binding_id), operator: me.uid, status: bindingStates.active }, { status: bindingStates.ended, reason: reason.slice(0, LONGEST_NOTE) }))
      throw new Refusal('陪跑关系不存在')
    return success('已解绑')
  },
}
