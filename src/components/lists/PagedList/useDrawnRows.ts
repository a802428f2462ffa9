import { useRafFn } from '@vueuse/core'
import { computed, type Ref, ref, watch, watchEffect } from 'vue'

/** that are drawn as one; fills lines of one, two or three columns */
export const ROWS_IN_BLOCK = 6
const BLOCKS_IN_SECTION = 10

/** Parts without a change stay the same, so that whoever draws them needn't look at them. */
function divide<Item>(items: readonly Item[], size: number, before: Item[][] = []): Item[][] {
  return Array.from({ length: Math.ceil(items.length / size) }, (_, index) => {
    const part = items.slice(index * size, (index + 1) * size)
    const known = before[index]
    return known?.length === part.length && known.every((item, place) => item === part[place]) ? known : part
  })
}

/** What so many rows take while they aren't in sight, guessed if need be. As a variable, the number would be handed on to the rows, and each new one would have the others styled anew. */
export const unseenHeight = (rows: number, known?: number) => ({
  containIntrinsicHeight: `auto ${known ? `${known}px` : `calc(${rows} / var(--columns, 1) * var(--row-height, 72px))`}`,
})

/**
 * The rows of a long list, in sections of blocks: however long it is, a new row changes little of it.
 * Each frame draws one: a whole page would hold up a quick finger.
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

  const blocks = computed<Row[][]>(before => divide(rows.value.slice(0, drawn.value), ROWS_IN_BLOCK, before))
  const sections = computed<Row[][][]>(before => divide(blocks.value, BLOCKS_IN_SECTION, before))

  return { sections, isDrawn }
}
