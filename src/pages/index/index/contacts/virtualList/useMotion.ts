import { ref } from 'vue'
import { contactDeferredTrimDelay } from './viewport'

/** milliseconds */
const quietMs = 160
const touchRetryMs = 32
const scrollEndFallbackMs = 320

/** Whether a finger holds the list or it still moves. */
export function useMotion() {
  /** grows with each movement */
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

  /** milliseconds until rows may be moved */
  const restsIn = () => contactDeferredTrimDelay({ now: Date.now(), readyAt: 0, lastScrollAt, quietMs, touchRetryMs, scrollEndFallbackMs, scrolling, touching })

  return { motionId, touched, scrolled, scrollEnded, restsIn, isTouching: () => touching }
}

export type Motion = ReturnType<typeof useMotion>
