import type { BoundOperatorReply, UnbindPolicy } from '../../src/page-operator/operator.dto'
import { kinds } from '../../src/shared/chat'
import { bindingStates } from '../../src/shared/operators'
import type { Data } from '../base/database'
import { now } from '../base/dates'
import { openConversation } from '../chat/conversations'
import { sendMessage } from '../chat/messages'
import { balanceOf } from '../data/accounts'
import type { Member } from '../data/members'
import { findMember } from '../data/members'
import { activeBinding, latestBinding, operatorBills, operatorBindings } from '../data/operators'
import { isBlockedEitherWay } from '../data/relations'
import { move } from '../money/ledger'
import { Refusal } from '../routing'
import { findOperator, grades, isFullyBooked, profileOf } from './profiles'

/** Fee in hundredths of a lucky-bag point that members pay their operator when they leave. */
const LEAVING_FEE = 1000

/** Binds a member to an operator until one of them ends it. Returns the id of the binding. */
export function bindOperator(data: Data, me: Member, operator: number): number {
  const { uid } = me
  if (uid === operator)
    throw new Refusal('不能绑定自己')
  const certified = findOperator(data, operator)
  if (!certified || isBlockedEitherWay(data, uid, operator))
    throw new Refusal('该运营师暂不可用')
  if (activeBinding(data, uid))
    throw new Refusal('您已有专属运营师')
  if (isFullyBooked(data, operator))
    throw new Refusal('该运营师已满员')
  const isFirst = !latestBinding(data, uid)
  // Ends a binding to an operator who is no longer active.
  data.change(operatorBindings, { uid, status: bindingStates.active }, { status: bindingStates.ended, reason: '运营师已停止服务' })
  const { id } = data.add(operatorBindings, { uid, operator, addtime: now() })
  // Only the member's first binding is rewarded, so that nothing is earned by binding repeatedly.
  const cents = (grades[certified.grade]?.cardpool_reward_yuan ?? 0) * 100
  if (isFirst && cents) {
    move(data, { account: 'network_points', to: operator, cents, remark: `绑定奖励：${me.nickname}` })
    data.add(operatorBills, { operator, uid, action: 'binding_reward', cents, addtime: now() })
  }
  sendWelcome(data, me, findMember(data, operator)!)
  return id
}

/** Opens their chat with a message that has a separate text for each of them. */
function sendWelcome(data: Data, { uid, nickname }: Member, operator: Member) {
  const message = '您已与专属运营师建立终身陪跑关系，开启陪跑服务'
  const value = { type: 'operator_bind_notice', user_uid: uid, user_text: message, operator_text: `${nickname}已与您建立终身陪跑关系，请开启陪跑服务` }
  sendMessage(data, openConversation(data, operator, 'normal', uid), { highmode: kinds.operatorBind, message, special: { type: 'normal', value, simpleContent: '[陪跑服务已开启]' } })
}

function unbindPolicy(data: Data, uid: number): UnbindPolicy {
  const balance = balanceOf(data, uid, 'network_points')
  const used_chance = data.count(operatorBindings, { uid, status: bindingStates.left }) > 0
  const [code, message] = used_chance ? ['used', '您已使用过主动解绑机会'] : balance < LEAVING_FEE ? ['balance', '人气福袋不足，无法解绑'] : ['', '']
  return { enabled: true, fee: LEAVING_FEE / 100, used_chance, balance: balance / 100, can_unbind: !code, code, message }
}

export function boundOperator(data: Data, uid: number): BoundOperatorReply {
  const binding = latestBinding(data, uid)
  return {
    has_binding: binding !== undefined,
    binding: binding ? { id: binding.id, status: binding.status, unbind_reason: binding.reason } : null,
    operator: binding ? profileOf(data, binding.operator) : null,
    meta: { service_rules_url: '', user_unbind: unbindPolicy(data, uid) },
  }
}

/** Ends the binding on the member's side, which they can do only once, for a fee. */
export function leaveOperator(data: Data, { uid, nickname }: Member, id: number) {
  const binding = activeBinding(data, uid)
  if (binding?.id !== id)
    throw new Refusal('当前陪跑关系不可用')
  const { can_unbind, message } = unbindPolicy(data, uid)
  if (!can_unbind)
    throw new Refusal(message)
  move(data, { account: 'network_points', from: uid, to: binding.operator, cents: LEAVING_FEE, remark: '解除陪跑关系', received: `${nickname}解除陪跑关系` })
  data.change(operatorBindings, { id }, { status: bindingStates.left })
}
