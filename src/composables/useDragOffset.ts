import { reactive } from 'vue'
import { elementRect, frameRect } from '@/platform/frame'

/** px that stay free at the edges of the screen */
const EDGE = 8
/** px of movement before a touch counts as a drag */
const MIN_MOVE = 10

const within = (value: number, low: number, high: number) => Math.min(high, Math.max(low, value))

/** Lets the member drag an element on the screen. `offset` is the distance from its original position. */
export function useDragOffset() {
  const offset = reactive({ x: 0, y: 0 })
  let drag: ((event: PointerEvent) => void) | undefined
  let isDragged = false

  function start(event: PointerEvent) {
    const element = event.currentTarget as Element
    const { left, right, top, bottom } = elementRect(element)
    const { width, height } = frameRect()
    const { x, y } = offset
    element.setPointerCapture(event.pointerId)
    isDragged = false
    drag = ({ clientX, clientY }) => {
      const [byX, byY] = [clientX - event.clientX, clientY - event.clientY]
      isDragged ||= Math.abs(byX) + Math.abs(byY) >= MIN_MOVE
      if (!isDragged)
        return
      offset.x = x + within(byX, EDGE - left, width - EDGE - right)
      offset.y = y + within(byY, EDGE - top, height - EDGE - bottom)
    }
  }

  return {
    offset,
    start,
    move: (event: PointerEvent) => drag?.(event),
    end: () => { drag = undefined },
    /** whether the click at the end of a touch belongs to a drag and should be ignored */
    wasDragged: () => isDragged,
  }
}
