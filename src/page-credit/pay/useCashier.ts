/*
 * Runs the cashier page: it loads the order, lets the member choose a method, starts the payment
 * and leaves once it is confirmed. `onLoad` stores the order number and origin, and `onShow` then
 * loads the order or deals with a payment that has left the page. `pay` branches on the chosen
 * method; methods that need the pay password continue in `confirm`. Confirmation may come from the
 * socket or from a reply, and both end in `onPaid`, where `target` tells them apart.
 */
import { computed, shallowRef } from 'vue'
import { core } from '@/core'
import { leadsAway } from '@/core/replies'
import { useEvent } from '@/platform/events'
import { onLoad, onPullDownRefresh, onShow, usePage } from '@/platform/pages'
import { checkPassport, offerPassport } from '@/utils/money/passportCheck'
import { afterAnswer, afterSocket, readSuccessTo } from './destination'
import { memberArea } from './memberArea'
import type { CashierData } from './pay.dto'
import { billOf, isCashApp, type CashApp } from './paymentMethods'
import { paymentPageUrl } from './paymentPageUrl'
import { refusePurchase } from './purchaseBlock'
import { usePayment } from './usePayment'
import { usePaymentMethods } from './usePaymentMethods'
import { useSuccess } from './useSuccess'

/**
 * The keys are payment method keys. `route` charges the account, and `settlements` are requested
 * afterwards; for `networkpoints` there are none.
 */
const accounts: Record<string, { route: string, settlements: string[] }> = {
  balance: { route: 'credit/pay', settlements: ['areacommission/docommission', 'teamcommission/docommission'] },
  credit1: { route: 'credit/credit1Pay', settlements: ['commission/credit1Commission', 'areacommission/doCredit1Commission', 'teamcommission/doCredit1Commission'] },
  networkpoints: { route: 'credit/networkPointsPay', settlements: [] },
}

/** The cashier of an order. `askPassword` opens the keyboard for the pay password, which then calls `confirm`. */
export function useCashier(askPassword: () => void) {
  const tid = shallowRef('')
  const data = shallowRef<CashierData>()
  const failed = shallowRef(false)
  const { setTitle, isOnTop } = usePage()
  let origin = { fp: '', tp: '', successTo: '' }
  // Stays undefined until the position is known or when it can't be found, and payments go ahead
  // without it.
  let area: unknown

  const { method, methods, cashApp, cashApps, renew, choose } = usePaymentMethods(data)
  const bill = computed(() => data.value && billOf(data.value, method.value))
  // 'combined' has no entry of its own in `payments`, so the cash app chosen for its cash part is
  // looked up instead. The result is undefined for methods without an entry, such as `credit1`.
  const paytypeOf = () => (data.value?.payments as Record<string, unknown> | undefined)?.[method.value === 'combined' ? cashApp.value ?? '' : method.value ?? '']
  const isForTask = () => origin.fp === 'recommend' && origin.successTo !== '' && data.value?.pointsOnly === true && method.value === 'networkpoints'

  const { grant, succeed } = useSuccess()
  // Set by the socket event only. While it is undefined, the next page is worked out by the rules
  // for a reply.
  let target: string | undefined
  const payment = usePayment({
    // Passed as functions because the order number and method are still unset when the page is
    // created.
    tid: () => tid.value,
    paytype: paytypeOf,
    isForTask,
    onAccountPayment: settleCommissions,
    onPaid: () => void succeed(tid.value, target ?? afterAnswer(origin, data.value?.paylog.setting.redirect)),
  })

  async function load() {
    if (!tid.value)
      return
    try {
      const reply = await core.get<CashierData>('credit/defray', { tid: tid.value })
      failed.value = false
      // The order has been paid meanwhile, or another page is open.
      if (payment.paid.value || !isOnTop())
        return
      if (core.isServerReply(reply)) {
        // During a payment, the refusal may only mean that the order has just been paid.
        if (payment.webPage.value)
          void payment.queryResult()
        else if (!payment.paying.value)
          core.report(reply, true)
        // A refusal counts as a failed page only while there is no order to show; one that is
        // already on the screen stays.
        failed.value = !data.value && !leadsAway(reply, true)
        return
      }
      data.value = reply
      setTitle(reply.title)
      void renew()
      // Comes last so that the order is already visible while the position is being looked up.
      area = await memberArea().catch(() => undefined)
    }
    catch {
      failed.value = !data.value
    }
  }

  // Without an order number `tid` stays empty, which makes the `load` calls from `onShow` and the
  // pull-down do nothing.
  onLoad(({ tid: order = '', fp = '', tp = '', success_to }) => {
    if (!order) {
      core.toast('无效的订单号', 'back')
      return
    }
    tid.value = order
    origin = { fp, tp, successTo: readSuccessTo(success_to) }
  })

  onShow(() => {
    // The member has come back from WeChat or Alipay, after paying or cancelling.
    if (payment.webPage.value && cashApps.value.some(({ key }) => key === method.value))
      payment.leaveWebPage()
    else if (payment.isInApp.value)
      void payment.queryResult()
    else if (!payment.paid.value)
      void load()
  })
  onPullDownRefresh(load)

  // The event may concern another order, or one that a reply has already confirmed; either is
  // ignored. `target` has to be set before `complete`, because `onPaid` reads it.
  useEvent('SRpayresult', ({ tid: order, redirect }) => {
    if (payment.paid.value || order !== tid.value)
      return
    target = afterSocket(origin, redirect)
    payment.complete()
  })

  /** Runs when the pay button is tapped. */
  async function pay() {
    // The checks that answer at once come first and the awaited one last, so a blocked or running
    // payment costs no waiting.
    if (!data.value || refusePurchase(data.value) || payment.paying.value || payment.paid.value || !await payment.isUnpaid())
      return
    // Looked up again after the wait, so a method that is no longer in the list leads to the
    // prompt instead of a payment.
    const chosen = methods.value.find(({ key }) => key === method.value)
    if (!chosen)
      core.toast('请选择支付方式')
    else if (chosen.short)
      core.toast(`您的${chosen.short}不足`)
    else if (chosen.key === 'combined' && !cashApp.value)
      core.toast('请选择微信或支付宝')
    else if (isCashApp(chosen))
      void payInCash(chosen.key)
    else if (chosen.key.startsWith('third:'))
      void payOnWeb(data.value.thirdPayments.find(({ nid }) => chosen.key === `third:${nid}`)?.url ?? '')
    else if (data.value.payPassword)
      askPassword()
    else
      void offerPassport()
  }

  async function payInCash(channel: CashApp) {
    // 2 stands for the web page; any other value goes through the phone's app.
    if (data.value?.payments[channel] === 2)
      await payOnWeb(core.url(channel, 'unipay'))
    else
      await payment.payByApp('credit/submit', channel, { location: area })
  }

  /** The web page charges the whole price, so points reserved for a combined payment are released first. */
  async function payOnWeb(page: string) {
    // Only orders of this type can be paid in the combined way, so others have nothing to release.
    // The request is awaited: if it fails, the web page isn't opened.
    if (data.value?.paylog.setting.type === 'upgradevip')
      await core.post('credit/combinedRelease', { tid: tid.value, location: area }, { allowText: true })
    payment.payOnWeb(paymentPageUrl(page, tid.value))
  }

  // Repeats the checks of `pay`, since the order may have been paid or reloaded while the keyboard
  // was open.
  async function confirm({ value }: { value: number[] }) {
    if (!data.value || payment.paying.value || payment.paid.value || refusePurchase(data.value))
      return
    const passport = await checkPassport(value, askPassword)
    if (!passport)
      return
    if (method.value === 'combined')
      await payCombined(passport)
    else
      await payFromAccount(passport)
  }

  async function payFromAccount(passport: string) {
    const chosen = method.value ?? ''
    const account = accounts[chosen]
    // Methods missing from `accounts` end here without a request.
    if (account)
      await payment.payFromAccount(account.route, chosen, passport)
  }

  /** Asks the server to pay out the commissions of the order. */
  function settleCommissions(account: string) {
    // The requests aren't awaited and each swallows its own failure, so one that fails stops
    // neither the others nor the member's way on. A `credit1` payment sends three.
    for (const route of accounts[account]?.settlements ?? [])
      core.post(route, { tid: tid.value, location: area }, { quiet: true }).catch(() => {})
  }

  async function payCombined(passport: string) {
    // Kept in a constant so that the reservation and the page opened after it use the same app,
    // even if the choice changes meanwhile.
    const channel = cashApp.value
    if (!channel)
      return
    if (data.value?.payments[channel] !== 2) {
      await payment.payByApp('credit/combinedSubmit', channel, { passport, mode: 'native' })
      return
    }
    // The server has to accept the combined payment before its page opens. The page is opened
    // through `payment.payOnWeb` and not the local `payOnWeb`, which would first release the
    // points for an 'upgradevip' order.
    const reply = await core.post('credit/combinedSubmit', { tid: tid.value, payment: channel, platform: 'app', passport, mode: 'webview' }, { mask: true, isApart: true })
    if (core.isSuccess(reply))
      payment.payOnWeb(paymentPageUrl(core.url(channel, 'unipay'), tid.value))
    else
      core.report(reply)
  }

  return { tid, data, failed, load, method, methods, cashApp, cashApps, choose, bill, pay, confirm, payment, grant }
}
