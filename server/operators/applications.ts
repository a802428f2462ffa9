/*
 * Keeps a member's application to become an operator and tells the page whether they may apply.
 * The status comes from the member's row in `operators`, or is `none` without one. Both the page
 * and the submission rely on the real-name check and `mayApply`, so a change to either rule
 * affects both.
 */
import type { ApplicationState } from '../../src/page-operator/operator.dto'
import { applyStates, mayApply } from '../../src/shared/operators'
import type { Data } from '../base/database'
import { now } from '../base/dates'
import { operators } from '../data/operators'
import { isRealNameVerified } from '../members/identities'
import type { Call } from '../routing'
import { Refusal, text } from '../routing'

const MAX_INTRODUCTION_LENGTH = 500
const MAX_CONTACT_LENGTH = 64
const MAX_NAME_LENGTH = 32

/** One of `applyStates`. */
export const applicationStatus = (data: Data, uid: number): number => data.find(operators, { uid })?.status ?? applyStates.none

export function applicationOf(data: Data, uid: number): ApplicationState {
  const current_status = applicationStatus(data, uid)
  const realname_passed = isRealNameVerified(data, uid)
  return {
    realname_passed,
    current_status,
    can_apply: realname_passed && mayApply(current_status),
    reject_reason: data.find(operators, { uid })?.reason ?? '',
    exam_notice: '提交后会有一次线上沟通，请保持联系方式畅通。',
  }
}

/** Submits an application to become an operator. It replaces a rejected one. */
export function applyAsOperator({ data, params }: Call, uid: number) {
  const [intro, contact, real_name] = [text(params.intro), text(params.contact), text(params.real_name)]
  // Repeats the conditions behind `can_apply`, since a request can arrive without the page having
  // allowed it.
  if (!isRealNameVerified(data, uid))
    throw new Refusal('请先完成实名认证后再申请运营师')
  if (!mayApply(applicationStatus(data, uid)))
    throw new Refusal('您已提交过申请')
  if (!intro || !contact || !real_name || intro.length > MAX_INTRODUCTION_LENGTH || contact.length > MAX_CONTACT_LENGTH || real_name.length > MAX_NAME_LENGTH)
    throw new Refusal('请完善申请资料')
  // Removing the old row first leaves one per member and drops the earlier reason for rejection.
  // It must stay below the checks, or a refused form would delete the existing application.
  data.remove(operators, { uid })
  data.add(operators, { uid, status: applyStates.waiting, intro, contact, real_name, addtime: now() })
}
