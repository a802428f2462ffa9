import { shallowRef, watch } from 'vue'
import { core } from '@/core'

/** What the phone keeps of the site's routes "navigation" and "advs". */
export function useSiteRecord<T extends object>(route: string) {
  const record = shallowRef<Partial<T>>({})

  async function load() {
    record.value = await core.cachecloud<T>(route).catch(() => undefined) ?? record.value
  }

  // Each new configuration clears the kept copy, and a phone that starts offline may have none.
  watch(() => [core.system, core.networkState], load, { immediate: true })
  return record
}
