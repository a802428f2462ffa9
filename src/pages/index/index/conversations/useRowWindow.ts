import { computed, type Ref, type ShallowRef } from 'vue'
import { type DialogRow, conversationKey } from '@/shared/chat'
import { useScrollWindow } from '@/composables/useScrollWindow'
import { isSameRow, shownRow } from './rows'

/** px; every row is as high */
export const rowHeight = 72

/** The conversations near the screen; `box` is as high as all of them. */
export function useRowWindow(rows: ShallowRef<DialogRow[]>, scroller: Readonly<Ref<HTMLElement | null>>, box: Readonly<Ref<HTMLElement | null>>) {
  const { drawn, scrolled, scrollTo } = useScrollWindow(scroller, box)
  const count = computed(() => Math.ceil((drawn.value.to - drawn.value.from) / rowHeight))
  /** A list that has become shorter shows its end. */
  const start = computed(() => Math.max(0, Math.min(Math.floor(drawn.value.from / rowHeight), rows.value.length - count.value)))
  /** A row that says nothing new stays the same record and isn't drawn again. */
  const visible = computed<DialogRow[]>((before = []) => {
    const drawnBefore = new Map(before.map(row => [conversationKey(row), row]))
    return rows.value.slice(start.value, start.value + count.value).map((row) => {
      const old = drawnBefore.get(conversationKey(row))
      const next = shownRow(row)
      return old && isSameRow(next, old) ? old : next
    })
  })
  const space = computed(() => ({ height: `${rows.value.length * rowHeight}px`, paddingTop: `${start.value * rowHeight}px` }))

  return { visible, space, scrolled, scrollTo: (index: number) => scrollTo(index * rowHeight) }
}
