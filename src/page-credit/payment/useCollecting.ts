import { reactive } from 'vue'
import { useUnsaved } from '@/composables/useUnsaved'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { idempotentPost } from '@/utils/requests/idempotentPost'
import type { PaymentCodeData } from './payment.dto'

/** Collects money from the member whose pay code was scanned. */
export function useCollecting(payer: () => PaymentCodeData['member']) {
  const receivedata = reactive({ amount: '', remark: '' })
  const post = idempotentPost()
  // The scanned code soon expires, and the page first shows the member's own.
  const unsaved = useUnsaved(() => receivedata, () => false, { isKept: false })
  const { busy, runExclusive } = unsaved

  const receivePayment = () => runExclusive(async () => {
    // The minimum is one yuan.
    if (!(Math.floor(Number(receivedata.amount)) > 0)) {
      core.toast('请输入正确的收款金额')
      return
    }
    const { paytoken, uid } = payer()
    const { message, redirect, type } = await post<ServerReply>('credit/payment', { ...receivedata, paytoken, uid, receivepayment: 'true' })
    if (type === 'success')
      unsaved.markSaved()
    core.toast(String(message ?? ''), type === 'success' ? 'back' : redirect, type)
  })

  return { receivedata, busy, receivePayment }
}
