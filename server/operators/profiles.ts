/*
 * Answers who counts as an operator and builds the two views of one: the profile shown to members
 * and the operator's own centre. Being an operator takes both a certified row and an active
 * member, so a ban takes effect without touching the row. Figures such as served members, rating
 * and complaints are computed from their tables at each call and aren't stored. The centre starts
 * from the profile and replaces some of its fields.
 */
import { and, avg, count, eq, gte } from 'drizzle-orm'
import type { OperatorCentre, OperatorGrade, OperatorProfile } from '../../src/page-operator/operator.dto'
import { applyStates, bindingStates } from '../../src/shared/operators'
import type { Data } from '../base/database'
import { DAY, now } from '../base/dates'
import { activeMember, findMember } from '../data/members'
import { operatorBindings, operatorComplaints, operatorRatings, operators } from '../data/operators'
import type { Call } from '../routing'
import { Refusal, signedIn } from '../routing'

const WEEK = 7 * DAY
const MAX_SERVED = 200

const grade = (name: string, cardpool_reward_yuan: number): OperatorGrade => ({ name, cardpool_reward_yuan, reward_type: 1 })

/** Grades by id. The reward for each new member is in lucky-bag points. */
export const grades: Record<number, OperatorGrade> = { 1: grade('初级运营师', 1), 2: grade('中级运营师', 2), 3: grade('高级运营师', 3) }

/** Finds an active, certified operator. */
export const findOperator = (data: Data, uid: number) => activeMember(data, uid) && data.find(operators, { uid, status: applyStates.certified })

/** Whether the member is or was an operator: those who were revoked can still view their records. */
export const hasBeenOperator = (data: Data, uid: number) => findOperator(data, uid) !== undefined || data.find(operators, { uid, status: applyStates.revoked }) !== undefined

/** The caller as an operator; throws unless they are certified. */
export function certifiedOperator(call: Call) {
  const me = signedIn(call)
  const operator = findOperator(call.data, me.uid)
  if (!operator)
    throw new Refusal('仅认证运营师可以使用')
  return { me, operator }
}

/**
 * Counts active bindings only, so ending one frees a place at once. An operator is full from the
 * 200th member on.
 */
export const countServedMembers = (data: Data, operator: number) => data.count(operatorBindings, { operator, status: bindingStates.active })

export const isFullyBooked = (data: Data, operator: number) => countServedMembers(data, operator) >= MAX_SERVED

/**
 * The average arrives as text, or as null when nobody has rated yet; the result is then 0, which
 * puts unrated operators last in a sort by rating.
 */
export function ratingOf({ db }: Data, operator: number): number {
  return Number(db.select({ stars: avg(operatorRatings.stars) }).from(operatorRatings).where(eq(operatorRatings.operator, operator)).get()?.stars ?? 0)
}

/**
 * Without a severity the third condition is undefined, which the query builder leaves out, so
 * complaints of every severity count. A bare count returns one row even when nothing matches,
 * which is why the result can be asserted.
 */
const recentComplaints = ({ db }: Data, operator: number, severity?: string) => db.select({ count: count() }).from(operatorComplaints)
  .where(and(eq(operatorComplaints.operator, operator), gte(operatorComplaints.addtime, now() - WEEK), severity ? eq(operatorComplaints.severity, severity) : undefined)).get()!.count

export function profileOf(data: Data, uid: number): OperatorProfile | null {
  const operator = data.find(operators, { uid })
  const member = findMember(data, uid)
  if (!operator || !member)
    return null
  // Kept in a variable because the complaint rate divides by it, and an operator without members
  // gets 0 instead of a division by zero. With 60 members and 3 complaints in the last week the
  // rate is 5. Complaints from former members count too, so it can exceed 100.
  const served = countServedMembers(data, uid)
  return {
    operator_uid: uid,
    nickname: member.nickname,
    avatar: member.avatar,
    velmora_id: member.userid,
    grade_name: grades[operator.grade]?.name,
    rating_avg: ratingOf(data, uid),
    served_count: served,
    complaint_rate_7d: served ? recentComplaints(data, uid) / served * 100 : 0,
    cert_no: operator.cert_no,
    intro: operator.intro,
    // An inactive operator is shown as revoked, so that their members can choose another one.
    apply_status: operator.status === applyStates.certified && !findOperator(data, uid) ? applyStates.revoked : operator.status,
    is_full: isFullyBooked(data, uid),
    ...operator.resume,
  }
}

export function centreOf(data: Data, uid: number): OperatorCentre {
  const operator = data.find(operators, { uid })
  if (!operator)
    return { is_operator: false, apply_status: applyStates.none }
  // The order matters, since later fields replace those from the profile. The operator sees the
  // stored status here, not the revoked one that the profile shows to members while the account is
  // inactive.
  return {
    ...profileOf(data, uid),
    is_operator: hasBeenOperator(data, uid),
    apply_status: operator.status,
    real_name: operator.real_name,
    audit_at: operator.audited,
    recent_critical_7d: recentComplaints(data, uid, 'critical'),
    active_users: data.rows(operatorBindings, { operator: uid, status: bindingStates.active }).map(binding => binding.uid),
    service_rules_url: '',
    fudai_exchange_enabled: true,
    grade: grades[operator.grade] ?? null,
  }
}
