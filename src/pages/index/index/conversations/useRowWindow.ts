import { computed, type Ref, type ShallowRef } from 'vue'
import type { DialogRow } from '@/core/chat'
import { useScrollWindow } from '@/utils/useScrollWindow'

/** px; every row is as high */
export const rowHeight = 72

/** The conversations near the screen; `box` is as high as all of them. */
export function useRowWindow(rows: ShallowRef<DialogRow[]>, scroller: Readonly<Ref<HTMLElement | null>>, box: Readonly<Ref<HTMLElement | null>>) {
  const { drawn, scrolled, scrollTo } = useScrollWindow(scroller, box)
  const count = computed(() => Math.ceil((drawn.value.to - drawn.value.from) / rowHeight))
  /** A list that has become shorter shows its end. */
  const start = computed(() => Math.max(0, Math.min(drawn.value.from / rowHeight, rows.value.length - count.value)))
  const visible = computed(() => rows.value.slice(start.value, start.value + count.value))
  const space = computed(() => ({ height: `${rows.value.length * rowHeight}px`, paddingTop: `${start.value * rowHeight}px` }))

  return { visible, space, scrolled, scrollTo: (index: number) => scrollTo(index * rowHeight) }
}
