/*
 * Holds the state of a member's bond with their operator and the actions on it. Each showing of
 * the page and each pull-down loads the record, from which the computed values derive the tag, the
 * hint and the unbinding terms. Chat, call, WeChat, review and unbinding all pass through
 * `whenUsable`, which lets them run only on an active bond with a certified operator. A successful
 * unbinding emits an event for other pages and then loads the record again.
 */
import { computed, shallowRef } from 'vue'
import { useBusy } from '@/composables/useBusy'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { siteWords } from '@/core/siteTexts'
import { dial } from '@/platform/device'
import { emit } from '@/platform/events'
import { onPullDownRefresh, onShow } from '@/platform/pages'
import { showModal } from '@/platform/ui'
import { applyStates, bindingStates } from '@/shared/operators'
import { toInteger } from '@/shared/values'
import { idempotentPost } from '@/utils/requests/idempotentPost'
import { numberText } from '@/utils/texts/numberText'
import type { BoundOperatorReply, UnbindPolicy } from '../operator.dto'
import { operatorPayloadOf, useOperatorRecord, useOperatorWrite } from '../operatorRequests'

interface Contact {
  phone: string
  wechat_qrcode: string
}

/**
 * Applies when the reply carries no `user_unbind`: with `enabled` false, `unbind` stops at a toast
 * and sends nothing.
 */
const noUnbinding: UnbindPolicy = { enabled: false, used_chance: false, can_unbind: false, fee: 0, balance: 0, code: '', message: '' }

/**
 * An active bond has no entry here, so its tag is undefined.
 */
const tags: Record<number, { text: string, color: string }> = {
  [bindingStates.ended]: { text: '已解绑', color: 'orange' },
  [bindingStates.frozen]: { text: '已冻结', color: 'red' },
  [bindingStates.left]: { text: '已主动解绑', color: 'grey' },
}

/**
 * The reason is added only when it is not empty: "x" gives "陪跑关系已被管理员解绑：x", an empty one leaves
 * the sentence alone.
 */
function hintOf({ status, unbind_reason: reason }: { status: number, unbind_reason: string }): string {
  if (status === bindingStates.ended)
    return `陪跑关系已被管理员解绑${reason && `：${reason}`}`
  if (status === bindingStates.frozen)
    return siteWords('lang_operator_binding_frozen', '您的陪跑关系已冻结，请重新匹配') + (reason && `（${reason}）`)
  return status === bindingStates.left ? '您之前主动解除了陪跑关系，可重新匹配新的运营师' : ''
}

/** The member's own operator: contact, review and unbind them. */
export function useBoundOperator() {
  // Laid under each payload because `useOperatorRecord` merges replies into the old data. Without
  // it, a reply that leaves out `binding` or `operator` would keep the former one on the page.
  const unbound = { has_binding: false, binding: null, operator: null }
  const { data, loaded, missing, load } = useOperatorRecord<BoundOperatorReply>('operator.bound', reply => ({ ...unbound, ...operatorPayloadOf<BoundOperatorReply>(reply) }), unbound)
  const contact = shallowRef<Contact>()
  const { runExclusive } = useBusy()
  const { busy: unbinding, send } = useOperatorWrite(idempotentPost(load))

  const operator = computed(() => data.value.operator)
  const binding = computed(() => data.value.binding)
  const isUsable = computed(() => data.value.has_binding && binding.value?.status === bindingStates.active && operator.value?.apply_status === applyStates.certified)
  const policy = computed(() => data.value.meta?.user_unbind ?? noUnbinding)
  // A revoked operator takes precedence over the state of the bond.
  const tag = computed(() => operator.value?.apply_status === applyStates.revoked ? { text: '运营师已吊销', color: 'black' } : tags[binding.value?.status ?? 0])
  const hint = computed(() => binding.value ? hintOf(binding.value) : '')

  /** Runs the action only while the bond with the operator is active. */
  function whenUsable(action: () => unknown) {
    // The state is read at the moment of the tap, so an action created before the first load still
    // sees the current record.
    return () => isUsable.value ? action() : core.toast('当前陪跑关系不可用')
  }

  const openChat = whenUsable(() => {
    const uid = operator.value?.operator_uid
    if (uid)
      core.navito('dialog/index', { type: 'normal', cid: uid })
    else
      core.toast('运营师信息缺失')
  })

  /** Loads the operator's contact data on first use, then calls `use` with it. */
  async function withContact(use: (contact: Contact) => unknown) {
    // The contact is kept after the first success. A failed or refused request leaves it unset, so
    // the next tap asks again.
    if (!contact.value) {
      const reply = await core.get<ServerReply | null>('operator.contact', {}, { mask: true, quiet: true }).catch(() => undefined)
      // Undefined stands for a failed request only. A null reply goes on and yields an empty
      // contact.
      if (reply === undefined)
        return core.toast('网络异常，请重试')
      if (reply?.type === 'error') {
        core.report(reply, true)
        return
      }
      // The empty strings let the callers use `trim()` on a field that the reply leaves out, and
      // lead to their "not provided" toasts.
      contact.value = { phone: '', wechat_qrcode: '', ...operatorPayloadOf<Contact>(reply) }
    }
    use(contact.value)
  }

  const call = whenUsable(() => runExclusive(() => withContact(({ phone }) => phone.trim() ? dial(phone.trim()) : core.toast('运营师暂未留电话'))))
  const addWechat = whenUsable(() => runExclusive(() => withContact(({ wechat_qrcode }) => wechat_qrcode.trim()
    ? core.navito('member/qrcode', { uid: operator.value!.operator_uid, qrcode: encodeURIComponent(wechat_qrcode) })
    : core.toast('运营师暂未上传微信二维码'))))
  const review = whenUsable(() => core.navito('operator/review', { operator_uid: operator.value!.operator_uid, binding_id: binding.value?.id ?? 0 }))

  // The order of the checks decides which message the member sees, and all of them come before the
  // dialog, so nobody confirms an unbinding that is then turned down here.
  const unbind = whenUsable(async () => {
    const { enabled, fee, can_unbind, message } = policy.value
    if (unbinding.value)
      return
    if (!enabled)
      return core.toast('当前未开放自主解绑')
    // Only an unbinding that costs something has to pass the iOS payment guard.
    if (fee > 0 && core.guardIosProductPayment())
      return
    if (!can_unbind)
      return core.toast(message || '当前无法解绑')
    const binding_id = toInteger(binding.value?.id)
    if (binding_id <= 0)
      return core.toast('绑定信息缺失，请下拉刷新重试')
    const content = `解绑将扣除 ${fee > 0 ? numberText(fee) : '0'} 个人气福袋，并全额支付给当前运营师。\n\n每位用户仅有一次主动解绑机会，解绑后可重新匹配运营师，但再次绑定后将无法再次解绑。`
    const { confirmed } = await showModal({ title: '确认解除陪跑关系', content, confirmText: '确认解绑', cancelText: '再想想', danger: true })
    // `send` is not reached without the confirmation. When it returns false, the member has
    // already been told why, so nothing is shown here.
    if (!confirmed || !await send('operator.unbindOperator', { binding_id }, '已解除陪跑关系'))
      return
    // The matching page listens to this event and loads again for any action other than "bound".
    // The load after it refreshes this page's own record.
    emit('OperatorBindingChanged', { action: 'unbound', operator_uid: 0 })
    await load()
  })

  // The arrow function keeps arguments of the page hook from reaching `load` as its query.
  onShow(() => load())
  onPullDownRefresh(() => load())

  return { data, loaded, missing, load, operator, isUsable, policy, tag, hint, openChat, call, addWechat, review, unbind }
}
