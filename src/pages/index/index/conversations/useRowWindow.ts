import { computed, ref, type Ref, type ShallowRef } from 'vue'
import type { DialogRow } from '@/core/chat'

/** px; every row is as high */
export const rowHeight = 72
/** That many rows are drawn beyond either edge of the screen, so that a quick finger doesn't outrun them. */
const spare = 12
/** The drawn part moves on by that many rows at once. */
const step = 6

/** The part of a long list that is drawn: what the scroller shows, and a little more. `box` is as high as all rows. */
export function useRowWindow(rows: ShallowRef<DialogRow[]>, scroller: Readonly<Ref<HTMLElement | null>>, box: Readonly<Ref<HTMLElement | null>>) {
  const first = ref(0)
  const count = ref(30)
  /** A list that has become shorter shows its end. */
  const start = computed(() => Math.max(0, Math.min(first.value, rows.value.length - count.value)))
  const visible = computed(() => rows.value.slice(start.value, start.value + count.value))
  const space = computed(() => ({ height: `${rows.value.length * rowHeight}px`, paddingTop: `${start.value * rowHeight}px` }))

  /** px from the top of the first row to the upper edge of the screen */
  function hidden() {
    return scroller.value && box.value
      ? scroller.value.getBoundingClientRect().top - box.value.getBoundingClientRect().top
      : 0
  }

  function scrolled() {
    const top = Math.max(0, Math.floor(hidden() / rowHeight) - spare)
    first.value = top - top % step
    count.value = Math.max(30, Math.ceil((scroller.value?.clientHeight ?? 0) / rowHeight) + 2 * spare + step)
  }

  function scrollTo(index: number) {
    scroller.value?.scrollBy({ top: index * rowHeight - hidden(), behavior: 'smooth' })
  }

  return { visible, space, scrolled, scrollTo }
}
