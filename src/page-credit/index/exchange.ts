/*
 * Asks for an amount in yuan, checks it against the balance and posts it to the given route. Each
 * failed check ends with a message before anything is sent, and the balances are reloaded after a
 * success.
 */
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { showModal } from '@/platform/ui'
import { idempotentPost } from '@/utils/requests/idempotentPost'
import type { Exchangeable } from './credit.dto'

/** Buys points with the balance. `reload` shows the new balances. */
export async function exchange(route: string, { proportion, name }: Exchangeable, balance: string, reload: () => unknown): Promise<void> {
  if (Number(balance) <= 0) {
    core.toast('您的余额不足')
    return
  }
  const { confirmed, text } = await showModal({
    title: '输入兑换金额(元)',
    confirmText: '兑换',
    editable: true,
    placeholder: `1元余额兑换${proportion}${name}`,
  })
  if (!confirmed)
    return
  const amount = Number.parseFloat(text)
  // Written as a negation so that NaN from empty or non-numeric input is refused too, along with 0
  // and negative amounts. "12.5" passes as 12.5.
  if (!(amount > 0)) {
    core.toast('请输入正确的金额')
    return
  }
  if (amount > Number(balance)) {
    core.toast('您的可用余额不足')
    return
  }
  const post = idempotentPost(reload)
  const reply = await post<ServerReply>(route, { amount, saveexchange: 'true' }, { mask: true })
  core.toast(String(reply.message ?? ''), undefined, reply.type)
  if (core.isSuccess(reply))
    await reload()
}
