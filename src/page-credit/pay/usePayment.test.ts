/*
 * Runs payments against mocked requests and a fake clock, and checks who confirms them, how often
 * the callbacks fire and what the member is told. Each `open` creates a `usePayment` inside an
 * effect scope, and stopping that scope stands for closing the page. The record of unconfirmed
 * payments belongs to the module and survives from one cashier to the next, so tests that call
 * `isUnpaid` first make a payment of their own or load the module anew.
 */
import { flushPromises } from '@vue/test-utils'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope, type EffectScope } from 'vue'
import { core } from '@/core'
import { CallFailed } from '@/core/callFailed'
import { usePayment } from './usePayment'

const done = { type: 'success', message: '' }
const no = { type: 'error', message: '余额不足' }
/**
 * Runs on the fake clock, so it ends only when a test advances the timers.
 */
const sleep = (milliseconds: number) => new Promise(resolve => setTimeout(resolve, milliseconds))
const never = () => new Promise<never>(() => {})
/**
 * A function, so that the rejection arises only when the request is made.
 */
const lost = () => Promise.reject(new CallFailed('network'))

let scope: EffectScope
let onPaid: ReturnType<typeof vi.fn<() => void>>
let onAccountPayment: ReturnType<typeof vi.fn<(payment: string) => void>>

beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(core, 'toast').mockReturnValue(undefined)
  vi.spyOn(core, 'report').mockReturnValue(true)
  onPaid = vi.fn()
  onAccountPayment = vi.fn()
  scope = effectScope()
})
afterEach(() => {
  scope.stop()
  vi.useRealTimers()
})

/** `pay` mocks the payment request, `query` the request for the payment's result. */
function open(pay: () => Promise<unknown>, query: () => Promise<unknown>, isForTask = false) {
  vi.spyOn(core, 'post').mockImplementation(pay as never)
  vi.spyOn(core, 'get').mockImplementation(query as never)
  // Running inside the scope ties the dispose handlers to it. A stopped scope runs nothing, so a
  // test needs a new one before it opens another cashier.
  return scope.run(() => usePayment({ tid: () => '1', paytype: () => true, isForTask: () => isForTask, onAccountPayment, onPaid }))!
}

const yes = async () => done
const refuse = async () => no

// Columns: title, method, payment reply, query reply, task or not, ms to advance, and whether it
// ends as paid. The times follow the timeouts of `usePayment`: 2000 is the first query after
// acceptance, 10,000 the point where acceptance is enough, 8000 the wait for a task's reply, and
// 16,000 that wait plus the equally long one for its query.
it.each<[string, string, () => Promise<unknown>, () => Promise<unknown>, boolean, number, boolean]>([
  ['the reply, with lucky-bag points', 'networkpoints', yes, never, false, 0, true],
  ['a query when the socket is silent', 'balance', yes, yes, false, 2000, true],
  ['the reply when the order counts as paid only later', 'balance', yes, refuse, false, 10_000, true],
  ['the reply when the queries are lost', 'balance', yes, never, false, 10_000, true],
  ['a query when the reply is lost', 'balance', lost, yes, false, 0, true],
  ['a query when the server is silent, for a task', 'networkpoints', never, yes, true, 8000, true],
  ['a query after a refusal, for a task', 'networkpoints', refuse, yes, true, 0, true],
  ['nothing when it is refused', 'balance', refuse, yes, false, 0, false],
  ['nothing when both are lost', 'balance', lost, lost, false, 0, false],
  ['nothing when nobody replies, for a task', 'networkpoints', never, never, true, 16_000, false],
])('confirms a payment by %s', async (_, method, pay, query, isForTask, after, isPaid) => {
  const payment = open(pay, query, isForTask)
  // Not awaited, since with `never` as the reply this promise stays pending.
  void payment.payFromAccount('credit/pay', method, '')
  await vi.advanceTimersByTimeAsync(after)
  await flushPromises()
  expect([payment.paid.value, onPaid.mock.calls.length, payment.paying.value]).toEqual([isPaid, isPaid ? 1 : 0, false])
  expect(onAccountPayment.mock.calls).toEqual(isPaid ? [[method]] : [])
  // A toast or report must appear exactly when the payment has failed.
  expect([core.toast, core.report].some(mock => vi.mocked(mock).mock.calls.length)).toBe(!isPaid)
})

// In the socket case `complete` runs before the reply, which arrives after 100 ms and must be
// ignored because the attempt was aborted. The second call is refused while the first is paying,
// the third because the order is paid, so one post remains.
it.each([['reply', yes], ['socket', () => sleep(100).then(yes)]])('completes once when the %s confirms first, and accepts no second payment', async (_, pay) => {
  const payment = open(pay, yes)
  void payment.payFromAccount('credit/pay', 'balance', '')
  await payment.payFromAccount('credit/pay', 'balance', '')
  await flushPromises()
  payment.complete()
  await vi.advanceTimersByTimeAsync(20_000)
  await payment.payFromAccount('credit/pay', 'balance', '')
  expect([onPaid.mock.calls.length, onAccountPayment.mock.calls.length, vi.mocked(core.post).mock.calls.length]).toEqual([1, 1, 1])
})

it('reports nothing after the page has been closed', async () => {
  const payment = open(never, never, true)
  void payment.payFromAccount('credit/networkPointsPay', 'networkpoints', '')
  scope.stop()
  // Longer than both task timeouts together (8000 + 8000), so a timer that outlived the page would
  // show up here.
  await vi.advanceTimersByTimeAsync(20_000)
  expect([core.toast, core.report, onPaid].map(mock => vi.mocked(mock).mock.calls.length)).toEqual([0, 0, 0])
})

it.each<[string, boolean, () => Promise<unknown>, () => Promise<unknown>]>([
  ['its reply', false, yes, yes],
  ['its reply, after the page was closed', true, yes, refuse],
  ['a query, after the page was closed and the reply was lost', true, lost, yes],
])('waits until a slow payment is known by %s, and pays nothing else meanwhile', async (_, isClosed, answer, query) => {
  // The reply comes at 30 s, between the second check at 20 s and the end at 40 s.
  const pay = () => sleep(30_000).then(answer)
  const payment = open(pay, query)
  void payment.payFromAccount('credit/pay', 'balance', '')
  await vi.advanceTimersByTimeAsync(20_000)
  if (isClosed) {
    scope.stop()
    scope = effectScope()
  }
  const next = isClosed ? open(pay, query) : payment
  // On the same page `isUnpaid` is false at once because an attempt is running. A new page waits
  // for the old request instead: an accepted reply completes it without a query, a lost one makes
  // it ask the server.
  void next.isUnpaid().then(isUnpaid => isUnpaid ? next.payFromAccount('credit/pay', 'balance', '') : undefined)
  await vi.advanceTimersByTimeAsync(20_000)
  expect([vi.mocked(core.post).mock.calls.length, onAccountPayment.mock.calls, next.paid.value]).toEqual([1, [['balance']], true])
})

it('allows another payment if the server has accepted one long ago, but finds the order unpaid', async () => {
  await open(yes, refuse).payFromAccount('credit/pay', 'balance', '')
  scope.stop()
  scope = effectScope()
  const next = open(yes, refuse)
  // Acceptance counts for 60,000 ms and must lie strictly in the future, so at exactly this moment
  // it has expired and the server is asked.
  await vi.advanceTimersByTimeAsync(60_000)
  expect(await next.isUnpaid()).toBe(true)
})

it('offers every method again if the payment app never answers, and still takes its late answer', async () => {
  // Replaced by the real resolver once the payment app is opened.
  let answer = (_isDone: boolean) => {}
  vi.stubGlobal('orvaneShell', { payments: { pay: () => new Promise<boolean>((resolve) => { answer = resolve }) } })
  const payment = open(yes, refuse)
  void payment.payByApp('credit/submit', 'wxpay', {})
  await flushPromises()
  expect(payment.isInApp.value).toBe(true)
  // The server says unpaid, which ends the attempt and aborts its signal while the app's promise
  // is still pending.
  await payment.queryResult()
  expect(payment.paying.value).toBe(false)
  vi.spyOn(core, 'get').mockImplementation(yes as never)
  // The late answer finds its signal aborted, begins a new attempt and queries again, now with a
  // paid order.
  answer(true)
  await flushPromises()
  expect(payment.paid.value).toBe(true)
})

it('asks for the result first if the app was closed during the payment', async () => {
  void open(never, never).payFromAccount('credit/pay', 'balance', '')
  const storage = await import('@/platform/storage')
  // Imitates a restart: modules are loaded afresh and lose their memory, while the storage module
  // is carried over with what the first payment left in it.
  vi.resetModules()
  vi.doMock('@/platform/storage', () => storage)
  const [restarted, fresh] = await Promise.all([import('./usePayment'), import('@/core')])
  // The fresh modules have their own `core`, which the earlier spies don't touch.
  vi.spyOn(fresh.core, 'get').mockImplementation(yes as never)
  const payment = scope.run(() => restarted.usePayment({ tid: () => '1', paytype: () => true, isForTask: () => false, onAccountPayment, onPaid }))!
  expect([await payment.isUnpaid(), payment.paid.value]).toEqual([false, true])
})
