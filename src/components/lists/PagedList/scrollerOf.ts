/** What scrolls around an element, however deep it lies. */
export function scrollerOf(element: HTMLElement | null): HTMLElement | null {
  return element && !/auto|scroll/.test(getComputedStyle(element).overflowY) ? scrollerOf(element.parentElement) : element
}
