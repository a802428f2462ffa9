import { computed, ref, watch } from 'vue'
import { useDelay } from './useDelay'

/**
 * The address of a picture that the server may still be generating. After an error it is loaded again after each delay
 * in `retryDelays` (ms).
 */
export function useImageRetry(source: () => string, retryDelays: number[]) {
  const retries = ref(0)
  const pause = useDelay(() => retries.value++, () => retryDelays[retries.value] ?? 0)

  const address = computed(() => {
    const joint = source().includes('?') ? '&' : '?'
    return retries.value ? `${source()}${joint}reload=${retries.value}` : source()
  })

  function retry() {
    if (retries.value < retryDelays.length)
      pause.restart()
  }

  watch(source, () => {
    pause.cancel()
    retries.value = 0
  })
  return { address, retry }
}
