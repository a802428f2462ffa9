import { useRafFn } from '@vueuse/core'
import { computed, type Ref, ref, watch, watchEffect } from 'vue'

/** divisible by 1, 2 and 3, so that a block fills its lines in lists of up to three columns */
export const ROWS_PER_BLOCK = 6
const BLOCKS_PER_SECTION = 10

/** Splits a list into parts. Unchanged parts keep their identity, so that Vue doesn't render them again. */
function divide<Item>(items: readonly Item[], size: number, before: Item[][] = []): Item[][] {
  return Array.from({ length: Math.ceil(items.length / size) }, (_, index) => {
    const part = items.slice(index * size, (index + 1) * size)
    const known = before[index]
    return known?.length === part.length && known.every((item, place) => item === part[place]) ? known : part
  })
}

/**
 * The height reserved for rows while the browser skips them: the known one, or an estimate. It is set on the element
 * itself, because an inherited variable would make the browser restyle all rows with every new one.
 */
export const unseenHeight = (rows: number, known?: number) => ({
  containIntrinsicHeight: `auto ${known ? `${known}px` : `calc(${rows} / var(--columns, 1) * var(--row-height, 72px))`}`,
})

/**
 * Splits the rows of a long list into sections of blocks, so that a new row changes few of them. New rows are rendered
 * one per animation frame: a whole page at once would interrupt scrolling.
 */
export function useDrawnRows<Row>(rows: Readonly<Ref<Row[]>>) {
  const drawn = ref(rows.value.length)
  const isDrawn = computed(() => drawn.value >= rows.value.length)

  watch(rows, ({ length }, { length: before }) => {
    if (!before || length < drawn.value)
      drawn.value = length
  })
  const { pause, resume } = useRafFn(() => drawn.value++, { immediate: false })
  watchEffect(() => isDrawn.value ? pause() : resume())

  const blocks = computed<Row[][]>(before => divide(rows.value.slice(0, drawn.value), ROWS_PER_BLOCK, before))
  const sections = computed<Row[][][]>(before => divide(blocks.value, BLOCKS_PER_SECTION, before))

  return { sections, isDrawn }
}
