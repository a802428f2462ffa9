/*
 * Plays presses on two nested elements with fake timers, to check which handler runs and what
 * happens to the click afterwards.
 */
import { mount } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { vLongpress } from './longPress'

it('notifies the innermost element once, after a press that stays in place', () => {
  vi.useFakeTimers()
  document.getAnimations = () => []
  const outer = vi.fn()
  const inner = vi.fn()
  const clicked = vi.fn()
  const wrapper = mount({
    directives: { longpress: vLongpress },
    template: '<div v-longpress="outer"><b v-longpress="inner" @click="clicked">x</b></div>',
    setup: () => ({ outer, inner, clicked }),
  }, { attachTo: document.body })
  const target = wrapper.get('b').element
  const point = (type: string, clientX = 0) => target.dispatchEvent(new PointerEvent(type, { bubbles: true, isPrimary: true, button: 0, clientX }))

  point('pointerdown')
  // Moving 30 pixels exceeds the limit of 10, which clears the timer before its 500 ms are over.
  point('pointermove', 30)
  vi.advanceTimersByTime(600)
  point('pointerup')
  expect(inner).not.toHaveBeenCalled()

  point('pointerdown')
  vi.advanceTimersByTime(600)
  point('pointerup')
  // The click after the release is stopped at the window, before it reaches the element.
  target.click()
  expect(inner).toHaveBeenCalledOnce()
  expect(outer).not.toHaveBeenCalled()
  expect(clicked).not.toHaveBeenCalled()

  // This passes the 50 ms after which the suppression ends, so the next click counts.
  vi.advanceTimersByTime(60)
  target.click()
  expect(clicked).toHaveBeenCalledOnce()
  vi.useRealTimers()
})
