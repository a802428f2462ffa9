/*
 * Handles the member's answer to an operator's invitation card. An answer passes checks on the
 * card's current data, then a confirmation dialog, and is sent while a loading mask is held and
 * `busy` blocks a second one. A reply that counts as a failure is reported and leaves the card as
 * it was. Otherwise the answered card goes to the message row as an event, and other parts of the
 * app are told through global events.
 */
import { computed } from 'vue'
import { useBusy } from '@/composables/useBusy'
import { core } from '@/core'
import { holdMask } from '@/core/loadingMask'
import { answeredCard, cardOf } from '@/core/messageCards'
import type { OperatorInvite } from '@/core/messageCards.dto'
import type { ServerReply } from '@/core/reply.dto'
import { emit } from '@/platform/events'
import type { ChatMessage } from '@/shared/chat'
import { useMessageRow } from './row'

const answers = {
  accept: { title: '接受邀请', question: '接受后将与该运营师建立终身陪跑绑定，确定接受吗？', wait: '正在接受...', status: 'accepted', done: '已接受，绑定成功' },
  reject: { title: '拒绝邀请', question: '确定拒绝该运营师的绑定邀请吗？', wait: '正在处理...', status: 'rejected', done: '已拒绝' },
}

/** Error codes that mean that the card is outdated. */
const outdatedCodes = ['already_responded', 'already_bound', 'invite_expired']

interface InviteAnswer extends ServerReply {
  data?: { code?: string, binding_id?: number }
}

export function useInvite(message: () => ChatMessage) {
  const row = useMessageRow()
  const value = computed(() => cardOf(message())!.value as OperatorInvite)
  const { busy, runExclusive } = useBusy()

  async function respondOperatorInvite(action: keyof typeof answers) {
    // Read before the first await, so the answer is written to the message that was clicked even
    // if the getter returns another one later.
    const original = message()
    const { invite_id, operator_uid, status } = value.value
    if (busy.value)
      return core.toast('正在处理，请稍候')
    if (!invite_id)
      return core.toast('邀请ID有误')
    if (status !== 'pending')
      return core.toast('该邀请已处理')
    const { title, question, wait, status: answered, done } = answers[action]
    // `busy` is tested again because another answer may have started while the dialog was open.
    if (!await core.confirm(question, title) || busy.value)
      return

    const release = holdMask(wait)
    // The mask is released when the call settles, so a failed request doesn't leave it on the
    // screen.
    const reply = await runExclusive(() => core.get<InviteAnswer>('operator.inviteRespond', { invite_id, action }).finally(release))
    const { code = '', binding_id = 0 } = reply?.data ?? {}
    if (reply?.type && !core.isSuccess(reply)) {
      if (outdatedCodes.includes(code))
        emit('SRredialog', { type: 'redialog' })
      core.report(reply)
      return
    }
    // `binding_id` is added only if positive, because spreading `false` adds nothing: accepting
    // with id 12 gives `{ status: 'accepted', binding_id: 12 }`, while a rejection without an id
    // gives just `{ status: 'rejected' }`.
    const { id, message: body, special } = answeredCard(original, { status: answered, ...binding_id > 0 && { binding_id } })
    row.emit('operator-invite-updated', { id, message: body, special })
    core.toast(done, undefined, 'success')
    emit('SRredialog', { type: 'redialog' })
    if (action === 'accept')
      emit('OperatorBindingChanged', { action: 'bound', operator_uid })
  }

  return { value, busy, respondOperatorInvite }
}
