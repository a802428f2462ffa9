import { onScopeDispose, ref, watch, type Ref } from 'vue'
import { elementRect, frameRect } from '@/platform/frame'
import { swallowNextClick } from '@/platform/longPress'
import { longPress, meaningOf, still } from './touch'

interface SwipeOptions {
  /** everything that moves */
  swiper: Ref<HTMLElement | null>
  item: () => number
  movable: () => boolean
  /** A finger has come down; true when that paused the video. */
  hold: () => boolean
  tap: (paused: boolean) => void
  press: () => void
  next: () => void
  previous: () => void
}

const move = 340
const snapBack = 250

/** Moves the list with the finger. Vue draws nothing meanwhile: a style of one element changes, that's all. */
export function useSwipe({ swiper, item, movable, hold, tap, press, next, previous }: SwipeOptions) {
  const touching = ref(false)
  let start: { y: number, time: number, id: number } | undefined
  let distance = 0
  let paused = false
  let pressed = false
  let timer: ReturnType<typeof setTimeout> | undefined

  function place(offset: number, duration: number) {
    const { style } = swiper.value ?? {}
    if (!style)
      return
    style.transition = duration ? `transform ${duration}ms ease-out` : 'none'
    style.transform = `translate3d(0, calc(${-100 * Math.max(0, item())}% + ${offset}px), 0)`
  }

  // Only neighbours are drawn, so a longer way would lead through nothing.
  watch([item, swiper], ([now], [before, known]) => place(0, known && Math.abs(now - before) === 1 ? move : 0), { flush: 'post' })

  function longPressed() {
    pressed = true
    place(0, snapBack)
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
    clearTimeout(timer)
    timer = setTimeout(() => {
      swallowNextClick()
      longPressed()
    }, longPress)
  }

  function moved(event: PointerEvent) {
    if (event.pointerId !== start?.id)
      return
    distance = event.clientY - start.y
    const { top, bottom } = elementRect(event.currentTarget as HTMLElement)
    const y = event.clientY - frameRect().top
    const isOutside = y < top || y > bottom
    if (isOutside || Math.abs(distance) >= still)
      clearTimeout(timer)
    if (isOutside)
      place(0, snapBack)
    else if (movable() && !pressed)
      place(distance, 0)
  }

  function up(event: PointerEvent) {
    if (event.pointerId !== start?.id)
      return
    const { y, time } = start
    cancel()
    const meaning = meaningOf({ distance: event.clientY - y, elapsed: event.timeStamp - time, height: frameRect().height, pressed, movable: movable() })
    const before = item()
    if (meaning === 'press')
      longPressed()
    else if (meaning === 'tap')
      tap(paused)
    else if (meaning === 'next')
      next()
    else if (meaning === 'previous')
      previous()
    if (item() === before)
      place(0, snapBack)
  }

  function cancel() {
    clearTimeout(timer)
    start = undefined
    touching.value = false
  }

  function cancelled() {
    cancel()
    place(0, snapBack)
  }

  onScopeDispose(cancel)
  return { touching, listeners: { pointerdown: down, pointermove: moved, pointerup: up, pointercancel: cancelled } }
}
