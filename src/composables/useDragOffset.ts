import { reactive } from 'vue'
import { elementRect, frameRect } from '@/platform/frame'

/** px that stay free at the screen's edges */
const edge = 8
/** px; a finger is never quite still */
const least = 10

const within = (value: number, low: number, high: number) => Math.min(high, Math.max(low, value))

/** Lets an element be moved about the screen, by `offset` from its place. */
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
      isDragged ||= Math.abs(byX) + Math.abs(byY) >= least
      if (!isDragged)
        return
      offset.x = x + within(byX, edge - left, width - edge - right)
      offset.y = y + within(byY, edge - top, height - edge - bottom)
    }
  }

  return {
    offset,
    start,
    move: (event: PointerEvent) => drag?.(event),
    end: () => { drag = undefined },
    /** whether the click that ends a touch belongs to a drag */
    wasDragged: () => isDragged,
  }
}
