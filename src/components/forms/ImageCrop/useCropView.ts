import { computed, ref, shallowRef, type Ref } from 'vue'
import { visiblePart, clampView, zoomView, type Size, type View } from './geometry'

interface Point { x: number, y: number }

const WHEEL_SPEED = 0.002

/** A picture that is moved with one finger and scaled with two, or with the mouse and its wheel. */
export function useCropView(picture: Ref<HTMLImageElement | null>, frame: Ref<Size>) {
  const view = shallowRef<View>({ scale: 0, x: 0, y: 0 })
  const ready = ref(false)
  const fingers = new Map<number, Point>()

  const size = (): Size => ({ width: picture.value?.naturalWidth ?? 0, height: picture.value?.naturalHeight ?? 0 })
  const show = (next: View) => view.value = clampView(next, size(), frame.value)

  /** Resets the view; needed when the picture has loaded or the frame has changed. */
  function reset() {
    ready.value = size().width > 0
    if (ready.value)
      show({ scale: 0, x: 0, y: 0 })
  }

  function middle(): Point {
    const points = [...fingers.values()]
    return {
      x: points.reduce((sum, { x }) => sum + x, 0) / points.length,
      y: points.reduce((sum, { y }) => sum + y, 0) / points.length,
    }
  }

  function spread(): number {
    const [a, b] = [...fingers.values()]
    return a && b ? Math.hypot(a.x - b.x, a.y - b.y) : 0
  }

  /** The position relative to the centre of the area, which is also the centre of the frame. */
  function pointOf(event: MouseEvent): Point {
    const { left, top, width, height } = (event.currentTarget as Element).getBoundingClientRect()
    return { x: event.clientX - left - width / 2, y: event.clientY - top - height / 2 }
  }

  function down(event: PointerEvent) {
    (event.currentTarget as Element).setPointerCapture(event.pointerId)
    fingers.set(event.pointerId, pointOf(event))
  }

  function move(event: PointerEvent) {
    if (!ready.value || !fingers.has(event.pointerId))
      return
    const from = middle()
    const before = spread()
    fingers.set(event.pointerId, pointOf(event))
    const to = middle()
    const { scale, x, y } = view.value
    const moved = { scale, x: x + to.x - from.x, y: y + to.y - from.y }
    show(before ? zoomView(moved, spread() / before, to) : moved)
  }

  const up = (event: PointerEvent) => fingers.delete(event.pointerId)

  function wheel(event: WheelEvent) {
    if (ready.value)
      show(zoomView(view.value, Math.exp(-event.deltaY * WHEEL_SPEED), pointOf(event)))
  }

  /** Returns the part inside the frame as a JPEG of the given width in px. */
  async function cut(width: number): Promise<Blob> {
    if (!ready.value || !picture.value)
      throw new Error('There is no picture to cut')
    const part = visiblePart(view.value, size(), frame.value)
    const canvas = document.createElement('canvas')
    canvas.width = width
    canvas.height = Math.max(1, Math.round(width * frame.value.height / frame.value.width))
    const context = canvas.getContext('2d')
    if (!context)
      throw new Error('This device draws no pictures')
    // JPEG has no transparency: transparent areas would turn black.
    context.fillStyle = '#fff'
    context.fillRect(0, 0, canvas.width, canvas.height)
    context.imageSmoothingQuality = 'high'
    context.drawImage(picture.value, part.left, part.top, part.width, part.height, 0, 0, canvas.width, canvas.height)
    return new Promise((resolve, reject) => {
      canvas.toBlob(blob => blob ? resolve(blob) : reject(new Error('The picture could not be written')), 'image/jpeg', 0.95)
    })
  }

  const style = computed(() => ({ transform: `translate(-50%, -50%) translate(${view.value.x}px, ${view.value.y}px) scale(${view.value.scale})` }))

  return { ready, style, reset, cut, listeners: { pointerdown: down, pointermove: move, pointerup: up, pointercancel: up, wheel } }
}
