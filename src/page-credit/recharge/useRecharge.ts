/*
 * Loads the recharge page's data and sends one of two requests: an order for an amount of money,
 * or a prepaid card code. Both go through `submit`, so one `busy` state covers them. A new order
 * leads to the page named in the reply, or to the cashier with the order's `tid`; an accepted card
 * code leads back.
 */
import { computed, ref } from 'vue'
import { useBusy } from '@/composables/useBusy'
import { usePageData } from '@/composables/usePageData'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { onLoad } from '@/platform/pages'
import { moveToCashier } from '@/utils/money/cashier'
import { idempotentPost } from '@/utils/requests/idempotentPost'
import type { RechargeData, RechargeReply, RechargeView } from './recharge.dto'

const defaultAmounts = [5, 10, 20, 50, 100]

export function useRecharge() {
  const { data, failed, load } = usePageData(() => core.get<RechargeData>('credit/recharge'))
  const view = ref<RechargeView>('recharge')
  const amount = ref('')
  const passcode = ref('')
  const { busy, runExclusive } = useBusy()
  const post = idempotentPost()

  const amounts = computed(() => {
    const offered = data.value?.recharge_amounts
    // An empty list, a value that isn't an array and data not yet loaded all give the default
    // amounts.
    return Array.isArray(offered) && offered.length ? offered : defaultAmounts
  })

  async function open() {
    // When loading gives nothing, or `curview` is empty, the present view stays.
    view.value = (await load())?.curview || view.value
  }
  onLoad(open)

  /**
   * Sends one request at a time.
   * @shaped
   */
  const submit = <Reply extends object>(route: string, fields: Record<string, unknown>, isRepeatable = false) =>
    runExclusive(() => post<Reply>(route, { dorecharge: 'true', ...fields }, { isRepeatable }))

  async function doRecharge() {
    const yuan = Number.parseFloat(amount.value)
    // Written as a negation so that NaN, which an empty entry gives, is refused as well.
    if (!(yuan > 0)) {
      core.toast('请输入正确的充值金额')
      return
    }
    // An order costs nothing until it is paid.
    const reply = await submit<RechargeReply>('credit/recharge', { amount: yuan }, true)
    if (!reply)
      return
    if (!core.isSuccess(reply))
      core.report(reply)
    else if (reply.redirect)
      core.toast('即将进入支付...', reply.redirect, 'success')
    else
      moveToCashier({ tid: reply.message?.tid ?? '' })
  }

  async function doPasscode() {
    if (!passcode.value) {
      core.toast('请输入您的卡密串')
      return
    }
    const reply = await submit<ServerReply>('passcode/recharge', { passcode: passcode.value })
    // On success the copy's `redirect` replaces any that the server sent; other replies are
    // reported as they came.
    if (reply)
      core.report(reply.type === 'success' ? { ...reply, redirect: 'back' } : reply)
  }

  return { data, failed, open, view, amount, amounts, passcode, busy, doRecharge, doPasscode }
}
