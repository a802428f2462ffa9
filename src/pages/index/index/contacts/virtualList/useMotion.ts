import { ref } from 'vue'
import { contactDeferredTrimDelay } from './viewport'

const delays = { quietMs: 160, touchRetryMs: 32, scrollEndFallbackMs: 320 }
const TOUCH_ENDS = ['touchend', 'touchcancel']

/** Tracks whether the member is touching the list or it is still scrolling. */
export function useMotion() {
  /** incremented with each scroll movement */
  const motionId = ref(1)
  /** the elements on which a finger has come down and not lifted yet */
  const touchedElements = new Set<EventTarget>()
  const isTouching = () => touchedElements.size > 0
  let scrolling = false
  let lastScrollAt = 0

  /** A touch ends on the element where it began. If that row has been replaced meanwhile, the event doesn't reach the list. */
  function touchStarted({ target, touches }: TouchEvent) {
    // A touch may never end, as when a right click opens the browser's menu.
    if (touches.length === 1)
      touchedElements.clear()
    touchedElements.add(target!)
    TOUCH_ENDS.forEach(type => target!.addEventListener(type, touchEnded, { passive: true }))
    lastScrollAt = Date.now()
    motionId.value++
  }

  function touchEnded(event: Event) {
    const { target, targetTouches } = event as TouchEvent
    lastScrollAt = Date.now()
    if (targetTouches.length)
      return
    touchedElements.delete(target!)
    TOUCH_ENDS.forEach(type => target!.removeEventListener(type, touchEnded))
  }

  function scrolled() {
    if (!scrolling && !isTouching())
      motionId.value++
    scrolling = true
    lastScrollAt = Date.now()
  }

  function scrollEnded() {
    scrolling = false
  }

  /** ms until rows may be replaced; 0 while the list is idle */
  const timeUntilIdle = () => contactDeferredTrimDelay({ now: Date.now(), readyAt: 0, lastScrollAt, scrolling, touching: isTouching(), ...delays })

  return { motionId, touchStarted, scrolled, scrollEnded, timeUntilIdle, isTouching }
}

export type Motion = ReturnType<typeof useMotion>
