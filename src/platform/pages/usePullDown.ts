import { useEventListener } from '@vueuse/core'
import { ref, type Ref } from 'vue'

const TRIGGER_DISTANCE = 64
/** The indicator moves less than the finger. */
const RESISTANCE = 0.45

/** Whether a touch is meant for the scroller, and not for a popup or an inner list that is scrolled. */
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
 * Pull to refresh for a page or a scrollable element in it. The content isn't moved, since that would displace its
 * fixed and sticky elements.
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
      // An element inside the page handles this gesture already.
      if (down <= across || event.defaultPrevented) {
        start = undefined
        return
      }
      pulling = true
    }
    if (event.cancelable)
      event.preventDefault()
    distance.value = Math.max(0, Math.min(down * RESISTANCE, TRIGGER_DISTANCE * 1.4))
  }

  async function end() {
    start = undefined
    if (!pulling)
      return
    pulling = false
    if (distance.value < TRIGGER_DISTANCE) {
      distance.value = 0
      return
    }
    distance.value = TRIGGER_DISTANCE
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

  return { distance, refreshing, full: TRIGGER_DISTANCE }
}

export type PullDown = ReturnType<typeof usePullDown>
