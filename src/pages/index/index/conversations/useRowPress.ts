import { swallowNextClick } from '@/platform/longPress'
import { onHide } from '@/platform/pages'
import { useDelay } from '@/composables/useDelay'

const holdDelay = 1000
/** A finger that has stayed this long doesn't mean a tap any more. */
const longestTap = 350
/** px */
const mayMove = 32
/** The click that ends a hold or a scroll opens nothing. */
const tapPause = 700

/** Tells a tap on a row from a hold. One finger at a time; the row is known by its key, as it may move meanwhile. */
export function useRowPress(held: (key: string) => void) {
  let key = ''
  let start: { x: number, y: number, at: number } | undefined
  let pausedUntil = 0

  const pause = () => { pausedUntil = Date.now() + tapPause }
  const hold = useDelay(() => {
    pause()
    swallowNextClick()
    held(key)
  }, holdDelay)

  function down(pressed: string, event: PointerEvent) {
    if (!event.isPrimary || event.button !== 0)
      return
    key = pressed
    start = { x: event.clientX, y: event.clientY, at: Date.now() }
    hold.restart()
  }

  function move({ clientX, clientY }: PointerEvent) {
    if (start && Math.max(Math.abs(clientX - start.x), Math.abs(clientY - start.y)) > mayMove)
      cancel()
  }

  function up() {
    if (!start || Date.now() - start.at >= longestTap)
      pause()
    rest()
  }

  function cancel() {
    pause()
    rest()
  }

  function rest() {
    hold.cancel()
    start = undefined
  }

  onHide(rest)
  return { down, move, up, cancel, isTap: () => Date.now() >= pausedUntil }
}
