import { onScopeDispose, ref } from 'vue'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { requestPayment } from '@/platform/payments'
import type { SubmitReply } from './pay.dto'

/** ms to wait for the reply to a payment or a query of its result */
const RESULT_TIMEOUT = 8000
/** ms to wait for the socket to confirm a payment before the server is queried */
const SOCKET_TIMEOUT = 2000

interface Order {
  tid: () => string
  /** the payment type that the server expects in a query */
  paytype: () => unknown
  /** A payment for a task of the card pool: the result is always queried before the payment counts as failed. */
  mustQuery: () => boolean
  /** Called once when a payment from one of the member's accounts has succeeded. */
  onAccountPayment: (payment: string) => void
  onPaid: () => void
}

/**
 * Runs one payment attempt at a time. Each attempt has its own abort signal, so late replies of an ended attempt are
 * ignored. Three sources can confirm a payment: the reply, the socket, and a query to the server.
 */
export function usePayment({ tid, paytype, mustQuery, onAccountPayment, onPaid }: Order) {
  const paying = ref(false)
  const paid = ref(false)
  /** URL of the open payment page; empty for none */
  const webPage = ref('')
  let attempt: AbortController | undefined
  /** the account that the attempt pays from, until the payment is confirmed */
  let account: string | undefined
  let timer: ReturnType<typeof setTimeout> | undefined
  let querying = false
  let left = false

  function begin(): AbortSignal | undefined {
    if (left || paying.value || paid.value)
      return
    paying.value = true
    attempt = new AbortController()
    return attempt.signal
  }

  function release() {
    clearTimeout(timer)
    attempt?.abort()
    attempt = undefined
    account = undefined
    querying = false
    paying.value = false
    webPage.value = ''
  }

  function reportAccountPayment() {
    if (account)
      onAccountPayment(account)
    account = undefined
  }

  function complete() {
    reportAccountPayment()
    release()
    if (paid.value)
      return
    paid.value = true
    onPaid()
  }

  function wait(milliseconds: number, then: () => void) {
    clearTimeout(timer)
    timer = setTimeout(then, milliseconds)
  }

  /**
   * Queries whether the order is paid, and ends the attempt in any case. If it isn't paid, the member is shown `refusal`,
   * or with `showsReason` the reason from the server.
   */
  async function queryResult({ showsReason = false, refusal }: { showsReason?: boolean, refusal?: ServerReply } = {}) {
    const signal = attempt?.signal
    if (!signal || querying)
      return
    querying = true
    wait(RESULT_TIMEOUT, () => {
      release()
      if (showsReason || refusal)
        core.toast('支付结果查询超时，请稍后重试')
    })
    try {
      const reply = await core.get<ServerReply>('credit/payquery', { tid: tid(), paytype: paytype() }, { mask: true, quiet: true, signal })
      if (signal.aborted)
        return
      if (core.isSuccess(reply)) {
        complete()
        return
      }
      release()
      if (refusal || showsReason)
        core.report(refusal ?? reply ?? { type: 'error', message: '暂未查询到支付结果，请稍后重试' })
    }
    catch {
      if (signal.aborted)
        return
      release()
      if (refusal || showsReason)
        core.toast('支付结果查询失败，请检查网络后重试')
    }
  }

  /** Pays from one of the member's accounts. */
  async function payFromAccount(route: string, payment: string, passport: string) {
    const signal = begin()
    if (!signal)
      return
    account = payment
    const queriesFirst = mustQuery()
    wait(RESULT_TIMEOUT, () => queryResult({ showsReason: true }))
    try {
      const reply = await core.post<ServerReply>(route, { tid: tid(), payment, passport }, { quiet: queriesFirst, signal })
      if (signal.aborted)
        return
      if (!core.isSuccess(reply)) {
        refuse(reply, queriesFirst)
        return
      }
      reportAccountPayment()
      if (payment === 'networkpoints')
        complete()
      else
        wait(SOCKET_TIMEOUT, () => queryResult({ showsReason: true }))
    }
    catch {
      if (!signal.aborted)
        void queryResult({ showsReason: queriesFirst })
    }
  }

  function refuse(reply: ServerReply | null, queriesFirst: boolean) {
    const refusal = reply ?? { type: 'error', message: '支付失败，请重试' }
    if (queriesFirst) {
      void queryResult({ refusal })
      return
    }
    release()
    core.report(refusal)
  }

  /** Prepares the order on the server, then opens the payment app. */
  async function payByApp(route: string, channel: string, fields: Record<string, unknown>) {
    const signal = begin()
    if (!signal)
      return
    let orderinfo: string | undefined
    try {
      const reply = await core.post<SubmitReply>(route, { tid: tid(), platform: 'app', payment: channel, ...fields }, { signal })
      if (signal.aborted)
        return
      if (!core.isSuccess(reply)) {
        refuse(reply, false)
        return
      }
      orderinfo = (reply as SubmitReply).message?.orderinfo ?? ''
      if (await requestPayment(channel, orderinfo)) {
        void queryResult({ showsReason: true })
        return
      }
      release()
      core.toast('已取消支付')
    }
    catch {
      // The money may have been paid although the app's result is lost. If `orderinfo` is missing, the server's reply was lost.
      if (!signal.aborted)
        void queryResult(orderinfo === undefined ? {} : { refusal: { type: 'error', message: '支付失败，请重试' } })
    }
  }

  /** Opens a payment page; the socket confirms the payment. */
  function payOnWeb(address: string) {
    if (begin())
      webPage.value = address
  }

  /** Closes the payment page and queries the result. */
  function leaveWebPage() {
    webPage.value = ''
    void queryResult()
  }

  onScopeDispose(() => {
    left = true
    release()
  })
  return { paying, paid, webPage, complete, queryResult, payFromAccount, payByApp, payOnWeb, leaveWebPage }
}
