import { computed, type Ref, type ShallowRef } from 'vue'
import { useScrollWindow } from '@/composables/useScrollWindow'
import { type DialogRow, conversationKey } from '@/shared/chat'
import { readEach } from '@/utils/readEach'
import { isSameRow, shownRow } from './rows'

/** px; the fixed height of a row */
export const ROW_HEIGHT = 72

/** The rows near the screen. `box` is the element with the height of all rows. */
export function useRowWindow(rows: ShallowRef<DialogRow[]>, scroller: Readonly<Ref<HTMLElement | null>>, box: Readonly<Ref<HTMLElement | null>>) {
  const { drawn, scrolled, scrollTo } = useScrollWindow(scroller, box)
  const count = computed(() => Math.ceil((drawn.value.to - drawn.value.from) / ROW_HEIGHT))
  /** If the list has become shorter than the scroll position, its end is shown. */
  const start = computed(() => Math.max(0, Math.min(Math.floor(drawn.value.from / ROW_HEIGHT), rows.value.length - count.value)))
  /** Formatting a row reads the storage, so scrolling formats only those that it brings in. */
  const formatted = computed(() => ({ all: rows.value, shown: new Map<DialogRow, DialogRow>() }))
  /** Unchanged rows keep their identity, so that Vue doesn't render them again. */
  const visible = computed<DialogRow[]>((before = []) => {
    const drawnBefore = new Map(before.map(row => [conversationKey(row), row]))
    const { all, shown } = formatted.value
    return readEach(all.slice(start.value, start.value + count.value), (row) => {
      if (!shown.has(row)) {
        const old = drawnBefore.get(conversationKey(row))
        const next = shownRow(row)
        shown.set(row, old && isSameRow(next, old) ? old : next)
      }
      return shown.get(row)!
    })
  })
  const space = computed(() => ({ height: `${rows.value.length * ROW_HEIGHT}px`, paddingTop: `${start.value * ROW_HEIGHT}px` }))

  return { visible, space, scrolled, scrollTo: (index: number) => scrollTo(index * ROW_HEIGHT) }
}
