import { ref, watch, type Ref } from 'vue'
import { useDelay } from '@/composables/useDelay'
import { elementRect, frameRect } from '@/platform/frame'
import { suppressNextClick } from '@/platform/longPress'
import { gestureOf, LONG_PRESS, MOVE_TOLERANCE } from './gestures'

interface SwipeOptions {
  /** the element that moves with the finger */
  swiper: Ref<HTMLElement | null>
  item: () => number
  movable: () => boolean
  /** A touch begins. Returns true if it paused the video. */
  hold: () => boolean
  tap: (paused: boolean) => void
  press: () => void
  next: () => void
  previous: () => void
}

/** ms of the transition to another video */
const MOVE_TIME = 340
/** ms of the transition back to the current video */
const SNAP_BACK_TIME = 250

/** Moves the list with the finger by changing one element's style, so that Vue doesn't render meanwhile. */
export function useSwipe({ swiper, item, movable, hold, tap, press, next, previous }: SwipeOptions) {
  const touching = ref(false)
  let start: { y: number, time: number, id: number } | undefined
  let distance = 0
  let paused = false
  let pressed = false
  const holding = useDelay(() => {
    suppressNextClick()
    longPressed()
  }, LONG_PRESS)

  function place(offset: number, duration: number) {
    const { style } = swiper.value ?? {}
    if (!style)
      return
    style.transition = duration ? `transform ${duration}ms ease-out` : 'none'
    style.transform = `translate3d(0, calc(${-100 * Math.max(0, item())}% + ${offset}px), 0)`
  }

  // Only the neighbours are rendered, so a longer way would show empty space and isn't animated.
  watch([item, swiper], ([now], [before, known]) => place(0, known && Math.abs(now - before) === 1 ? MOVE_TIME : 0), { flush: 'post' })

  function longPressed() {
    pressed = true
    place(0, SNAP_BACK_TIME)
    press()
  }

  function down(event: PointerEvent) {
    if (start || event.button !== 0 || !event.isPrimary)
      return
    const area = event.currentTarget as HTMLElement
    area.setPointerCapture(event.pointerId)
    start = { y: event.clientY, time: event.timeStamp, id: event.pointerId }
    distance = 0
    pressed = false
    touching.value = true
    paused = hold()
    holding.restart()
  }

  function moved(event: PointerEvent) {
    if (event.pointerId !== start?.id)
      return
    distance = event.clientY - start.y
    const { top, bottom } = elementRect(event.currentTarget as HTMLElement)
    const y = event.clientY - frameRect().top
    const isOutside = y < top || y > bottom
    if (isOutside || Math.abs(distance) >= MOVE_TOLERANCE)
      holding.cancel()
    if (isOutside)
      place(0, SNAP_BACK_TIME)
    else if (movable() && !pressed)
      place(distance, 0)
  }

  function up(event: PointerEvent) {
    if (event.pointerId !== start?.id)
      return
    const { y, time } = start
    cancel()
    const gesture = gestureOf({ distance: event.clientY - y, elapsed: event.timeStamp - time, height: frameRect().height, pressed, movable: movable() })
    const before = item()
    if (gesture === 'press')
      longPressed()
    else if (gesture === 'tap')
      tap(paused)
    else if (gesture === 'next')
      next()
    else if (gesture === 'previous')
      previous()
    if (item() === before)
      place(0, SNAP_BACK_TIME)
  }

  function cancel() {
    holding.cancel()
    start = undefined
    touching.value = false
  }

  function cancelled() {
    cancel()
    place(0, SNAP_BACK_TIME)
  }

  return { touching, listeners: { pointerdown: down, pointermove: moved, pointerup: up, pointercancel: cancelled } }
}
