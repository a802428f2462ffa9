import { ref } from 'vue'
import { contactDeferredTrimDelay } from './viewport'

const delays = { quietMs: 160, touchRetryMs: 32, scrollEndFallbackMs: 320 }

/** Tracks whether the member is touching the list or it is still scrolling. */
export function useMotion() {
  /** incremented with each scroll movement */
  const motionId = ref(1)
  let touching = false
  let scrolling = false
  let lastScrollAt = 0

  function touched(event: TouchEvent) {
    touching = event.touches.length > 0
    lastScrollAt = Date.now()
    if (event.type === 'touchstart')
      motionId.value++
  }

  function scrolled() {
    if (!scrolling && !touching)
      motionId.value++
    scrolling = true
    lastScrollAt = Date.now()
  }

  function scrollEnded() {
    scrolling = false
  }

  /** ms until rows may be replaced; 0 while the list is idle */
  const timeUntilIdle = () => contactDeferredTrimDelay({ now: Date.now(), readyAt: 0, lastScrollAt, scrolling, touching, ...delays })

  return { motionId, touched, scrolled, scrollEnded, timeUntilIdle, isTouching: () => touching }
}

export type Motion = ReturnType<typeof useMotion>
