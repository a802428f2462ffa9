/**
 * Measures elements relative to the app's own frame instead of the window: elementRect subtracts
 * the frame's left and top from all four edges, while width and height stay as measured.
 */
export interface Rect { left: number, top: number, right: number, bottom: number, width: number, height: number }

/** The phone-wide part of the window that the app lives in. */
export function frameRect(): DOMRect {
  return document.getElementById('frame')?.getBoundingClientRect() ?? new DOMRect(0, 0, window.innerWidth, window.innerHeight)
}

export function elementRect(element: Element): Rect {
  const frame = frameRect()
  const { left, top, right, bottom, width, height } = element.getBoundingClientRect()
  return { left: left - frame.left, top: top - frame.top, right: right - frame.left, bottom: bottom - frame.top, width, height }
}
