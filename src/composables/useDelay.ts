import { useTimeoutFn } from '@vueuse/core'
import type { MaybeRefOrGetter } from 'vue'

/** A timer that is cancelled with its component. `delay` is in ms. */
export function useDelay(run: () => void, delay: MaybeRefOrGetter<number>) {
  const { isPending, start, stop } = useTimeoutFn(() => run(), delay, { immediate: false })
  return {
    isPending,
    /** starts the timer again with every call */
    restart: () => start(),
    /** starts the timer unless it is running */
    ensure: () => { if (!isPending.value) start() },
    cancel: stop,
  }
}
