import { computed, onScopeDispose, ref, watch } from 'vue'

/** The address of a picture that the server may still be drawing: asked for again after each of the waits (ms), then given up. */
export function useReload(source: () => string, waits: number[]) {
  const retries = ref(0)
  let timer: ReturnType<typeof setTimeout> | undefined

  const address = computed(() => {
    const joint = source().includes('?') ? '&' : '?'
    return retries.value ? `${source()}${joint}reload=${retries.value}` : source()
  })

  function retry() {
    const wait = waits[retries.value]
    clearTimeout(timer)
    if (wait !== undefined)
      timer = setTimeout(() => retries.value++, wait)
  }

  watch(source, () => {
    clearTimeout(timer)
    retries.value = 0
  })
  onScopeDispose(() => clearTimeout(timer))
  return { address, retry }
}
