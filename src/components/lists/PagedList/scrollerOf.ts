/** The element itself or its nearest ancestor that scrolls. */
export function scrollerOf(element: HTMLElement | null): HTMLElement | null {
  return element && !/auto|scroll/.test(getComputedStyle(element).overflowY) ? scrollerOf(element.parentElement) : element
}
