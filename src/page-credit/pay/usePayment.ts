import { onScopeDispose, ref } from 'vue'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { requestPayment } from '@/platform/payments'
import type { SubmitReply } from './pay.dto'

/** milliseconds that a payment or a question may take before the member hears of it */
const RESULT_TIMEOUT = 8000
/** The server tells a paid order over the socket; when that is down, it is asked. */
const SOCKET_TIMEOUT = 2000

interface Order {
  tid: () => string
  /** what the server wants to know about the method of paying */
  paytype: () => unknown
  /** A payment for a task of the card pool: before it fails, the server is always asked. */
  isThorough: () => boolean
  /** Told once, by whatever comes first: the payment that ran from one of the member's accounts has come through. */
  onTaken: (payment: string) => void
  onPaid: () => void
}

/**
 * The one lock of the cashier. A payment is an attempt with a signal of its own: once it has ended, nothing that still
 * arrives for it counts. Three can tell that the order is paid: the reply, the socket and a question to the server.
 */
export function usePayment({ tid, paytype, isThorough, onTaken, onPaid }: Order) {
  const paying = ref(false)
  const paid = ref(false)
  /** the web page on which the member pays */
  const webPage = ref('')
  let attempt: AbortController | undefined
  /** the account from which the attempt pays, until the server has reportTaken it */
  let account: string | undefined
  let timer: ReturnType<typeof setTimeout> | undefined
  let asking = false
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
    asking = false
    paying.value = false
    webPage.value = ''
  }

  function reportTaken() {
    if (account)
      onTaken(account)
    account = undefined
  }

  function complete() {
    reportTaken()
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
   * Asks whether the order is paid; whatever the answer, the attempt ends. When it isn't paid, the member hears the
   * reason of the refusal that led here, or with `tell` that of the server.
   */
  async function ask({ tell = false, refusal }: { tell?: boolean, refusal?: ServerReply } = {}) {
    const signal = attempt?.signal
    if (!signal || asking)
      return
    asking = true
    wait(RESULT_TIMEOUT, () => {
      release()
      if (tell || refusal)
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
      if (refusal || tell)
        core.report(refusal ?? reply ?? { type: 'error', message: '暂未查询到支付结果，请稍后重试' })
    }
    catch {
      if (signal.aborted)
        return
      release()
      if (refusal || tell)
        core.toast('支付结果查询失败，请检查网络后重试')
    }
  }

  /** Pays from one of the member's accounts. */
  async function payFromAccount(route: string, payment: string, passport: string) {
    const signal = begin()
    if (!signal)
      return
    account = payment
    const thorough = isThorough()
    wait(RESULT_TIMEOUT, () => ask({ tell: true }))
    try {
      const reply = await core.post<ServerReply>(route, { tid: tid(), payment, passport }, { quiet: thorough, signal })
      if (signal.aborted)
        return
      if (!core.isSuccess(reply)) {
        refuse(reply, thorough)
        return
      }
      reportTaken()
      if (payment === 'networkpoints')
        complete()
      else
        wait(SOCKET_TIMEOUT, () => ask({ tell: true }))
    }
    catch {
      if (!signal.aborted)
        void ask({ tell: thorough })
    }
  }

  function refuse(reply: ServerReply | null, thorough: boolean) {
    const refusal = reply ?? { type: 'error', message: '支付失败，请重试' }
    if (thorough) {
      void ask({ refusal })
      return
    }
    release()
    core.report(refusal)
  }

  /** Has a payment app pay what the server prepared under the route. */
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
        void ask({ tell: true })
        return
      }
      release()
      core.toast('已取消支付')
    }
    catch {
      // The app's answer may be lost while the money is there. Without an order text, it was the server's.
      if (!signal.aborted)
        void ask(orderinfo === undefined ? {} : { refusal: { type: 'error', message: '支付失败，请重试' } })
    }
  }

  /** Has the member pay on a web page; the socket tells when it is done. */
  function payOnWeb(address: string) {
    if (begin())
      webPage.value = address
  }

  /** The member is back from the web page. */
  function leaveWebPage() {
    webPage.value = ''
    void ask()
  }

  onScopeDispose(() => {
    left = true
    release()
  })
  return { paying, paid, webPage, complete, ask, payFromAccount, payByApp, payOnWeb, leaveWebPage }
}
