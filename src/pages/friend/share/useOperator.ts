/*
 * Finds the member's operator and recommends it to the other side of a private chat. Loading
 * reduces the server's reply to an active binding or undefined, and sharing does nothing until
 * there is one. The chat is read when sharing starts, so its id may be filled in after the setup.
 */
import { shallowRef } from 'vue'
import { useBusy } from '@/composables/useBusy'
import { useFinish } from '@/composables/useFinish'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { kinds } from '@/shared/chat'
import { positiveInteger } from '@/shared/positiveInteger'
import { isRecord } from '@/shared/values'
import { postIntoChat } from '@/utils/chat/postIntoChat'
import type { BoundOperator } from './friendShare.dto'

interface Binding {
  has_binding: boolean
  /** status 1: the binding is active */
  binding?: { status: number }
  operator?: { operator_uid?: number, uid?: number, nickname: string, avatar: string }
}

interface BindingReply extends ServerReply {
  data?: Binding
  message?: Partial<Binding> & { data?: Binding } | string
}

/** Returns undefined if the member isn't bound to an operator. */
function readBinding(reply: BindingReply | null): BoundOperator | undefined {
  // The binding may be in message.data, in message itself or, when message is text or missing, in
  // data.
  const data = isRecord(reply?.message) ? reply.message.data ?? reply.message : reply?.data
  if (reply?.type === 'error' || !data?.has_binding || data.binding?.status !== 1 || !data.operator)
    return undefined
  const { operator_uid, uid = 0, nickname, avatar } = data.operator
  // An operator_uid of 0 falls back to uid: 0 and 31 give 31. If both are 0 or missing, there is
  // no operator to share.
  const operator = operator_uid || uid
  return operator ? { uid: operator, nickname, avatar } : undefined
}

/** Recommends the member's own operator to the other member of a private chat. */
export function useOperator(chat: { cid: string }) {
  const myOperator = shallowRef<BoundOperator>()
  const { runExclusive } = useBusy()
  const finish = useFinish()

  async function loadMyOperator() {
    // A null reply also ends as undefined, which clears an operator loaded earlier.
    myOperator.value = readBinding(await core.get<BindingReply | null>('operator.bound'))
  }

  const shareMyOperator = () => runExclusive(async () => {
    if (!myOperator.value)
      return
    // Taken before the question opens; an empty nickname selects the wording without a name.
    const { nickname } = myOperator.value
    const question = nickname
      ? `将向对方推荐你的专属运营师「${nickname}」，对方接受后即可与该运营师建立绑定。确定推荐吗？`
      : '将向对方推荐你的专属运营师，对方接受后即可建立绑定。确定推荐吗？'
    if (!await core.confirm(question, '推荐我的运营师', { ask: true }))
      return
    // In a private chat the cid is the other member's uid, so one number serves as both the chat
    // and the recipient.
    const target_uid = positiveInteger(chat.cid)
    const reply = await postIntoChat({ type: 'normal', cid: target_uid }, 'operator.recommendOperator', { target_uid }, { method: 'GET', kind: kinds.operatorInvite, mask: true, failureText: '网络异常，请稍后重试' })
    // The message can be a record instead of text; then the fixed wording below is shown.
    const text = typeof reply?.message === 'string' ? reply.message : ''
    if (core.isSuccess(reply))
      finish(text || '已推荐给对方')
    else
      core.toast(text || '推荐失败，请重试', undefined, 'error')
  })

  return { myOperator, loadMyOperator, shareMyOperator }
}
