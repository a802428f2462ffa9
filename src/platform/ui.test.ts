/*
 * Checks that modals queue up, toasts restart their timer and a new action sheet cancels the open
 * one. The tests act as the user by calling `settle` on what the shared `ui` state holds. That
 * state and the modal queue outlive a test, so each modal must be settled and its pause run out
 * before the next test.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { dismissOverlay } from './overlays'
import { rememberTap, shieldedSpot } from './secondTap'
import { showActionSheet, showModal, showToast, ui } from './ui'

beforeEach(() => { vi.useFakeTimers() })
afterEach(() => { vi.useRealTimers() })

it.each([['确定', true], ['取消', false]])('after %s, a slow second tap on the same spot is ignored: %s', (text, confirmed) => {
  document.body.innerHTML = `<div role="dialog"><button>${text}</button></div>`
  void showModal({})
  rememberTap({ target: document.querySelector('button') })
  ui.modal?.settle({ confirmed, text: '' })
  vi.advanceTimersByTime(400)
  expect(shieldedSpot.value !== undefined).toBe(confirmed)
  vi.runAllTimers()
})

it('shows one modal after the other, never under the same tap', async () => {
  const first = showModal({ title: 'one' })
  const second = showModal({ title: 'two' })
  const answered = ui.modal
  answered?.settle({ confirmed: true, text: 'typed' })
  expect(await first).toEqual({ confirmed: true, text: 'typed' })
  // The pause after the first modal still counts as busy, so this one queues behind 'two' instead
  // of opening at once.
  const third = showModal({ title: 'three' })
  expect(ui.modal).toBeUndefined()

  vi.runAllTimers()
  expect(ui.modal?.title).toBe('two')
  answered?.settle({ confirmed: true, text: '' })
  expect(ui.modal?.title).toBe('two')
  expect(dismissOverlay()).toBe(true)
  expect((await second).confirmed).toBe(false)

  vi.runAllTimers()
  ui.modal?.settle({ confirmed: true, text: '' })
  expect((await third).confirmed).toBe(true)
  expect(dismissOverlay()).toBe(false)
})

it('shows a newer toast for its full duration', () => {
  showToast({ text: 'one', duration: 1000 })
  vi.advanceTimersByTime(900)
  showToast({ text: 'two', duration: 1000 })
  // At 1800 ms the first toast's timer would have fired long ago, at 1000, had the second not
  // cleared it; 'two' lasts until 1900.
  vi.advanceTimersByTime(900)
  expect(ui.toast?.text).toBe('two')
  vi.advanceTimersByTime(100)
  expect(ui.toast).toBeUndefined()
})

it('cancels an action sheet that a newer one replaces', async () => {
  const old = showActionSheet(['a'])
  const next = showActionSheet(['b', 'c'])
  expect(await old).toBeUndefined()
  ui.sheet?.settle(1)
  expect(await next).toBe(1)
})
