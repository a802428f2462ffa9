import { computed, ref, watch, type ShallowRef } from 'vue'
import { type DialogRow, conversationKey } from '@/core/chat'

/** That many rows are drawn at first, and more whenever the end of them comes near. */
const step = 30
/** px */
const ahead = 1200

/** The part of a long list that is drawn. */
export function useRowWindow(rows: ShallowRef<DialogRow[]>) {
  const limit = ref(step)
  const visible = computed(() => rows.value.slice(0, limit.value))

  watch(() => rows.value.length, (count) => {
    limit.value = Math.max(step, Math.min(limit.value, count))
  })

  function scrolled({ currentTarget }: Event) {
    const { scrollTop, clientHeight, scrollHeight } = currentTarget as HTMLElement
    if (scrollTop + clientHeight + ahead >= scrollHeight && limit.value < rows.value.length)
      limit.value = Math.min(limit.value + step, rows.value.length)
  }

  /** Draws the list at least down to this row. */
  function include(key: string) {
    limit.value = Math.max(limit.value, rows.value.findIndex(row => conversationKey(row) === key) + 1)
  }

  return { visible, scrolled, include }
}
