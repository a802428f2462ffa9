import { shallowRef, watch } from 'vue'
import { core } from '@/core'

/** A record that `fetch` reads with `core.cachecloud`. `isAlwaysAsked` also loads it from the server. */
export function useSiteRecord<T extends object>(fetch: (anew: boolean) => Promise<T | undefined>, isAlwaysAsked = false) {
  const record = shallowRef<Partial<T>>({})

  async function read(anew = false) {
    record.value = await fetch(anew).catch(() => undefined) ?? record.value
  }

  // A new configuration clears the cache, and a phone that starts offline may have no data yet.
  watch(() => [core.system, core.networkState], () => read(), { immediate: true })
  if (isAlwaysAsked)
    void read(true)
  return record
}
