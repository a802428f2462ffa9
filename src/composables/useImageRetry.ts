import { computed, ref, watch } from 'vue'
import { useDelay } from './useDelay'

/**
 * The address of a picture that the server may still be generating. After an error it is loaded again after each delay
 * in `waits` (ms).
 */
export function useImageRetry(source: () => string, waits: number[]) {
  const retries = ref(0)
  const pause = useDelay(() => retries.value++, () => waits[retries.value] ?? 0)

  const address = computed(() => {
    const joint = source().includes('?') ? '&' : '?'
    return retries.value ? `${source()}${joint}reload=${retries.value}` : source()
  })

  function retry() {
    if (retries.value < waits.length)
      pause.restart()
  }

  watch(source, () => {
    pause.cancel()
    retries.value = 0
  })
  return { address, retry }
}
