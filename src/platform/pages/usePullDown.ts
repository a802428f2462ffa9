import { useEventListener } from '@vueuse/core'
import { ref, type Ref } from 'vue'

const FULL = 64
/** The finger moves further than the indicator. */
const RESISTANCE = 0.45

/** A drag inside a list of its own or a popup is not for what scrolls around it. */
function belongsTo(scroller: HTMLElement, target: Element) {
  if (target.closest('[role=dialog], [role=menu], .van-overlay, input[type=range]'))
    return false
  for (let element: Element | null = target; element && element !== scroller; element = element.parentElement) {
    if (element.scrollTop > 0)
      return false
  }
  return true
}

/**
 * Pulling the top of the page, or of what scrolls within it, down. What is pulled stays where it is:
 * moving it would tear its fixed and sticky parts away from their places.
 */
export function usePullDown(
  scroller: Readonly<Ref<HTMLElement | null>>,
  refresh: () => Promise<unknown>,
  isAtTop = (element: HTMLElement) => element.scrollTop <= 0,
) {
  const distance = ref(0)
  const refreshing = ref(false)
  let start: { x: number, y: number } | undefined
  let pulling = false

  function begin(event: TouchEvent) {
    const touch = event.touches[0]
    pulling = false
    start = touch && event.touches.length === 1 && !refreshing.value && scroller.value
      && isAtTop(scroller.value) && belongsTo(scroller.value, event.target as Element)
      ? { x: touch.clientX, y: touch.clientY }
      : undefined
  }

  function move(event: TouchEvent) {
    const touch = event.touches[0]
    if (!start || !touch)
      return
    const down = touch.clientY - start.y
    if (!pulling) {
      const across = Math.abs(touch.clientX - start.x)
      if (Math.max(Math.abs(down), across) < 8)
        return
      // Something inside the page follows this finger already.
      if (down <= across || event.defaultPrevented) {
        start = undefined
        return
      }
      pulling = true
    }
    if (event.cancelable)
      event.preventDefault()
    distance.value = Math.max(0, Math.min(down * RESISTANCE, FULL * 1.4))
  }

  async function end() {
    start = undefined
    if (!pulling)
      return
    pulling = false
    if (distance.value < FULL) {
      distance.value = 0
      return
    }
    distance.value = FULL
    refreshing.value = true
    try {
      await refresh()
    }
    finally {
      refreshing.value = false
      distance.value = 0
    }
  }

  useEventListener(scroller, 'touchstart', begin, { passive: true })
  useEventListener(scroller, 'touchmove', move, { passive: false })
  useEventListener(scroller, ['touchend', 'touchcancel'], end)

  return { distance, refreshing, full: FULL }
}

export type PullDown = ReturnType<typeof usePullDown>
