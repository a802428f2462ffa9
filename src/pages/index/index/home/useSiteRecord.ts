import { shallowRef, watch } from 'vue'
import { core } from '@/core'

/** What the phone keeps of the site's routes "navigation" and "advs". */
export function useSiteRecord<T extends object>(route: string, isAlwaysAsked = false) {
  const record = shallowRef<Partial<T>>({})

  async function read(anew = false) {
    record.value = await core.cachecloud<T>(route, anew).catch(() => undefined) ?? record.value
  }

  // Each new configuration clears the kept copy, and a phone that starts offline may have none.
  watch(() => [core.system, core.networkState], () => read(), { immediate: true })
  if (isAlwaysAsked)
    void read(true)
  return record
}
