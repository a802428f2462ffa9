import { useRafFn } from '@vueuse/core'
import { computed, type Ref, ref, watch, watchEffect } from 'vue'

/** that are drawn as one */
const BLOCK = 5

/** The rows of a long list in blocks, of which one without a change stays the same. Each frame draws one new row: a whole page would hold up a quick finger. */
export function useDrawnRows<Row>(rows: Readonly<Ref<Row[]>>) {
  const drawn = ref(rows.value.length)
  const isDrawn = computed(() => drawn.value >= rows.value.length)

  watch(rows, ({ length }, { length: before }) => {
    if (!before || length < drawn.value)
      drawn.value = length
  })
  const { pause, resume } = useRafFn(() => drawn.value++, { immediate: false })
  watchEffect(() => isDrawn.value ? pause() : resume())

  const blocks = computed<Row[][]>((before) => {
    const shown = rows.value.slice(0, drawn.value)
    return Array.from({ length: Math.ceil(shown.length / BLOCK) }, (_, index) => {
      const block = shown.slice(index * BLOCK, (index + 1) * BLOCK)
      const known = before?.[index]
      return known?.length === block.length && known.every((row, place) => row === block[place]) ? known : block
    })
  })

  return { blocks, isDrawn }
}
