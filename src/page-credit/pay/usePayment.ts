import { onScopeDispose, ref } from 'vue'
import { core } from '@/core'
import { dropMask } from '@/core/loadingMask'
import { contentOf } from '@/core/repeatedPosts'
import type { ServerReply } from '@/core/reply.dto'
import { addUnanswered, removeUnanswered, unansweredId } from '@/core/unansweredPosts'
import { askBeforeRestart } from '@/platform/newBuild'
import { requestPayment } from '@/platform/payments'
import { pause } from '@/utils/pause'
import type { SubmitReply } from './pay.dto'

/** ms to wait for the reply to a payment for a task, and to a query of its result */
const TASK_TIMEOUT = 8000
/** ms to wait for the socket to confirm a payment before the server is queried, and between two queries */
const SOCKET_TIMEOUT = 2000
/** ms after which an order counts as paid because the server has accepted the payment */
const CONFIRMATION_TIMEOUT = 10_000
/** ms after which the server is asked again about a payment that it has accepted, since that may have failed later */
const ACCEPTANCE_TIME = 60_000

/**
 * The payments that may have gone through, by order; each promise ends with the request and tells until when the payment
 * counts as accepted, 0 if it wasn't. They outlive the page, so that no other cashier of the order pays again, and are
 * stored as unanswered for the next start.
 */
const unconfirmed = new Map<string, Promise<number>>()

interface Order {
  tid: () => string
  /** the payment type that the server expects in a query */
  paytype: () => unknown
  /**
   * A payment for a task of the card pool: it has a time limit and ends with the page, and its result is always queried
   * before it counts as failed.
   */
  isForTask: () => boolean
  /** Called once when a payment from one of the member's accounts has succeeded, even after the page was closed. */
  onAccountPayment: (payment: string) => void
  onPaid: () => void
}

/** What the member is shown if the order isn't paid: `refusal`, or with `showsReason` the reason from the server. */
interface Explanation {
  showsReason?: boolean
  refusal?: ServerReply
}

/**
 * Runs one payment attempt at a time. Each attempt has its own abort signal, so late replies of an ended attempt are
 * ignored. Three sources can confirm a payment: the reply, the socket, and a query to the server.
 */
export function usePayment({ tid, paytype, isForTask, onAccountPayment, onPaid }: Order) {
  const paying = ref(false)
  const paid = ref(false)
  /** URL of the open payment page; empty for none */
  const webPage = ref('')
  /** A payment app is open. It may never report back. */
  const isInApp = ref(false)
  let attempt: AbortController | undefined
  /** the account that the attempt pays from */
  let account: string | undefined
  let isReported = false
  let timer: ReturnType<typeof setTimeout> | undefined
  let querying = false
  let explanation: Explanation = {}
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
    isReported = querying = false
    explanation = {}
    paying.value = false
    webPage.value = ''
    isInApp.value = false
  }

  function reportAccountPayment() {
    if (account && !isReported)
      onAccountPayment(account)
    isReported = true
  }

  function complete() {
    reportAccountPayment()
    release()
    if (paid.value)
      return
    paid.value = true
    removeUnanswered([order()])
    onPaid()
  }

  function wait(milliseconds: number, then: () => void) {
    clearTimeout(timer)
    timer = setTimeout(then, milliseconds)
  }

  const order = () => contentOf(String(core.userinfo.uid), 'credit/pay', { tid: tid() })

  function expectConfirmation(accepted: Promise<number>) {
    unconfirmed.set(tid(), accepted)
    addUnanswered([order()])
  }

  function expectNone() {
    unconfirmed.delete(tid())
    removeUnanswered([order()])
  }

  const query = (signal: AbortSignal, mask = false) => core.get<ServerReply>('credit/payquery', { tid: tid(), paytype: paytype() }, { mask, quiet: true, signal })

  /**
   * Queries whether the order is paid, and ends the attempt in any case. True if the server has answered that it isn't.
   * While a query runs, another one only adds its explanation.
   */
  async function queryResult(added: Explanation = {}): Promise<boolean> {
    const signal = attempt?.signal
    if (!signal)
      return false
    explanation = { ...explanation, ...added }
    if (querying)
      return false
    querying = true
    clearTimeout(timer)
    if (isForTask()) {
      wait(TASK_TIMEOUT, () => {
        release()
        core.toast('支付结果查询超时，请稍后重试')
      })
    }
    try {
      const reply = await query(signal, !left)
      if (signal.aborted)
        return false
      if (core.isSuccess(reply)) {
        complete()
        return false
      }
      const { refusal, showsReason } = explanation
      release()
      if (refusal || showsReason)
        core.report(refusal ?? reply ?? { type: 'error', message: '暂未查询到支付结果，请稍后重试' })
      return true
    }
    catch {
      if (!signal.aborted) {
        release()
        core.toast('支付结果查询失败，请检查网络后重试')
      }
      return false
    }
  }

  /** To be called before each payment: false if an earlier one has gone through, or if nobody can tell. */
  async function isUnpaid(): Promise<boolean> {
    const earlier = unconfirmed.get(tid()) ?? (unansweredId(order()) === undefined ? undefined : 0)
    if (earlier === undefined)
      return true
    if (!begin())
      return false
    if (await earlier > Date.now()) {
      complete()
      return false
    }
    const isFree = await queryResult()
    if (isFree)
      expectNone()
    return isFree
  }

  /** Pays from one of the member's accounts. */
  async function payFromAccount(route: string, payment: string, passport: string) {
    const signal = begin()
    if (!signal)
      return
    account = payment
    const queriesFirst = isForTask()
    if (queriesFirst)
      wait(TASK_TIMEOUT, () => queryResult({ showsReason: true }))
    const sending = core.post<ServerReply>(route, { tid: tid(), payment, passport }, { quiet: queriesFirst, isApart: true, signal })
    expectConfirmation(sending.then(reply => core.isSuccess(reply) ? Date.now() + ACCEPTANCE_TIME : 0, () => 0))
    try {
      const reply = await sending
      if (signal.aborted)
        return
      if (!core.isSuccess(reply)) {
        refuse(reply, queriesFirst)
        return
      }
      reportAccountPayment()
      if (payment === 'networkpoints' || left)
        complete()
      else
        void awaitConfirmation(signal)
    }
    catch {
      if (!signal.aborted)
        void queryResult({ showsReason: queriesFirst })
    }
  }

  /** The server has accepted the payment, but it may count the order as paid only some seconds later. */
  async function awaitConfirmation(signal: AbortSignal) {
    wait(CONFIRMATION_TIMEOUT, complete)
    while (await pause(SOCKET_TIMEOUT, signal)) {
      const reply = await query(signal).catch(() => undefined)
      if (!signal.aborted && core.isSuccess(reply))
        complete()
    }
  }

  function refuse(reply: ServerReply | null, queriesFirst: boolean) {
    const refusal = reply ?? { type: 'error', message: '支付失败，请重试' }
    if (reply)
      expectNone()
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
    let reply: SubmitReply
    try {
      reply = await core.post<SubmitReply>(route, { tid: tid(), platform: 'app', payment: channel, ...fields }, { isApart: true, signal })
    }
    catch {
      void queryResult()
      return
    }
    if (signal.aborted)
      return
    if (!core.isSuccess(reply)) {
      refuse(reply, false)
      return
    }

    expectConfirmation(Promise.resolve(0))
    isInApp.value = true
    // The money may have been paid although the app's result is lost.
    const isDone = await requestPayment(channel, reply.message?.orderinfo ?? '').catch(() => undefined)
    // The cashier may have been shown again before the app has reported back. Then it offers every method again.
    if (signal.aborted && !begin())
      return
    if (isDone === false) {
      release()
      core.toast('已取消支付')
    }
    else {
      void queryResult(isDone ? { showsReason: true } : { refusal: { type: 'error', message: '支付失败，请重试' } })
    }
  }

  /** Opens a payment page; the socket confirms the payment. */
  function payOnWeb(address: string) {
    if (!begin())
      return
    expectConfirmation(Promise.resolve(0))
    webPage.value = address
  }

  /** Closes the payment page and queries the result. */
  function leaveWebPage() {
    webPage.value = ''
    void queryResult()
  }

  onScopeDispose(askBeforeRestart(() => paying.value && '付款会中断'))
  onScopeDispose(() => {
    left = true
    // A payment from an account goes on: its commissions have to be settled, and other pages wait for it.
    if (!account || isForTask())
      release()
    else if (isReported)
      complete()
    else if (querying)
      dropMask()
  })
  return { paying, paid, webPage, isInApp, isUnpaid, complete, queryResult, payFromAccount, payByApp, payOnWeb, leaveWebPage }
}
