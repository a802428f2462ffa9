import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { showModal } from '@/platform/ui'
import type { Exchangeable } from './credit.dto'

/** Buys points with the balance. True when the balances may have changed. */
export async function exchange(route: string, { proportion, name }: Exchangeable, balance: string): Promise<boolean> {
  if (Number(balance) <= 0) {
    core.toast('您的余额不足')
    return false
  }
  const { confirmed, text } = await showModal({
    title: '输入兑换金额(元)',
    confirmText: '兑换',
    editable: true,
    placeholder: `1元余额兑换${proportion}${name}`,
  })
  if (!confirmed)
    return false
  const amount = Number.parseFloat(text)
  if (!(amount > 0)) {
    core.toast('请输入正确的金额')
    return false
  }
  if (amount > Number(balance)) {
    core.toast('您的可用余额不足')
    return false
  }
  const reply = await core.post<ServerReply>(route, { amount, saveexchange: 'true' }, { mask: true }).catch(() => undefined)
  // The server may have done it, and only the reply was lost.
  if (!reply)
    return true
  core.toast(String(reply.message ?? ''), undefined, reply.type)
  return core.isSuccess(reply)
}
