/*
 * Hands the payment of one order to someone else, either by posting a mobile number or by fetching
 * card data and sharing it into a chat. Both actions go through the same `useBusy` instance, so
 * `sending` covers them together. The order id is a getter, read at each request.
 */
import { ref } from 'vue'
import type { ProxyPayCardPayload } from '@/components/chat/msglist/msglist.dto'
import { useBusy } from '@/composables/useBusy'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { kinds } from '@/shared/chat'
import { messagePayloadOf } from '@/utils/assistantReply'
import { shareIntoChat } from '@/utils/chat/shareIntoChat'
import { idempotentPost } from '@/utils/requests/idempotentPost'

/** Asks a friend to pay: by mobile number, or with a card sent to a chat. */
export function useFriendPay(tid: () => string) {
  const mobile = ref('')
  const { busy: sending, runExclusive } = useBusy()
  const post = idempotentPost()

  function invite() {
    const number = mobile.value.trim()
    // After trimming, a 1 and exactly ten digits must remain; a +86 prefix or inner spaces are
    // refused.
    if (!/^1\d{10}$/.test(number)) {
      core.toast('请输入正确的手机号')
      return
    }
    void runExclusive(async () => {
      const reply = await post<ServerReply>('credit/proxyInvite', { tid: tid(), mobile: number })
      if (!core.isSuccess(reply)) {
        core.report(reply)
        return
      }
      // Cleared only on success, so a refused number stays for correction.
      mobile.value = ''
      core.toast('已发送待付款卡片给好友', undefined, 'success')
    })
  }

  const forward = () => runExclusive(async () => {
    const card = messagePayloadOf<ProxyPayCardPayload>(await core.get('credit/proxyCard', { tid: tid() }))
    if (!card.tid) {
      core.toast('无法获取卡片数据，请稍后重试')
      return
    }
    // These defaults replace only undefined, whereas an empty `page` also falls back below.
    const { tid: order, title = '', page, cover = '', amount = '0.00' } = card
    await shareIntoChat({
      title: `待付款订单：${title}`,
      url: page || `page-credit/pay?tid=${order}&proxy=1`,
      cover,
      desc: `¥${amount} 点击去付款`,
      highmode: kinds.proxyPay,
      message_json: JSON.stringify(card),
    }, { spct: '[待付款订单]', fp: 'proxypay' })
  })

  return { mobile, sending, invite, forward }
}
