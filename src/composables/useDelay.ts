import { useTimeoutFn } from '@vueuse/core'
import type { MaybeRefOrGetter } from 'vue'

/** One timer (ms) that ends with its component. */
export function useDelay(run: () => void, delay: MaybeRefOrGetter<number>) {
  const { isPending, start, stop } = useTimeoutFn(() => run(), delay, { immediate: false })
  return {
    isPending,
    /** the wait begins again with every call */
    restart: () => start(),
    /** a wait that has begun goes on */
    ensure: () => { if (!isPending.value) start() },
    cancel: stop,
  }
}
