import { useDelay } from '@/composables/useDelay'
import { suppressNextClick } from '@/platform/longPress'
import { onHide } from '@/platform/pages'

/** ms */
const LONG_PRESS = 1000
/** ms after which a touch no longer counts as a tap */
const MAX_TAP = 350
/** px that the finger may move during a long press */
const MAX_MOVE = 32
/** ms without taps after a long press or a scroll, whose final click must not open anything */
const TAP_PAUSE = 700

/**
 * Distinguishes taps on a row from long presses, for one finger at a time. The row is identified by its key, because it
 * may move.
 */
export function useRowPress(longPressed: (key: string) => void) {
  let key = ''
  let start: { x: number, y: number, at: number } | undefined
  let pausedUntil = 0

  const pause = () => { pausedUntil = Date.now() + TAP_PAUSE }
  const hold = useDelay(() => {
    pause()
    suppressNextClick()
    longPressed(key)
  }, LONG_PRESS)

  function down(pressed: string, event: PointerEvent) {
    if (!event.isPrimary || event.button !== 0)
      return
    key = pressed
    start = { x: event.clientX, y: event.clientY, at: Date.now() }
    hold.restart()
  }

  function move({ clientX, clientY }: PointerEvent) {
    if (start && Math.max(Math.abs(clientX - start.x), Math.abs(clientY - start.y)) > MAX_MOVE)
      cancel()
  }

  function up() {
    if (!start || Date.now() - start.at >= MAX_TAP)
      pause()
    reset()
  }

  function cancel() {
    pause()
    reset()
  }

  function reset() {
    hold.cancel()
    start = undefined
  }

  onHide(reset)
  return { down, move, up, cancel, isTap: () => Date.now() >= pausedUntil }
}
